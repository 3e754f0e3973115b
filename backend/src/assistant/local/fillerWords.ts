/** Words of questions that say nothing by themselves, in English and in Hindi written in Latin letters. */
export const FILLER_WORDS = `
a schedule aaj bata aap aapka aapke aapko aaya aaye aayi abhi able about above across act actually added after again against
agar agenda agla agle ago aisa all almost along already also although always am among amount an and annual
annually another any anything anyway anywhere apka apko apr april are arent around as asap ask asked at aug
august aur away ay ba back bahut bana banana banani band bas bataiye batana batao bataye be became because
become been before begin begins being believe below beside best better between bhai bharna bharni bhejo bhi big
bit bohot bol bolna bolo both bring bro but by can cannot cant certain certainly chahta chahte chahti chaiye
chal chance check clear come comes coming companies company could couldnt couple course cr crore current
currently da dard dashboard day days de dear dec december decide dedo dekho dena dene deni despite detail
details did didnt different dijiye dikhao din dino diya diye diyi do does don dont doubt down during each either
else end enough especially etc even eventually ever every everything exact exactly expect expects fact failed
far fast feb february feel few field fields file financial find fine fire first five fixed follow for forget
form format four friday friend from full fully fy galat general generally get getting give gives go goes going
gone good got guess guys ha haal haan had hadnt hafta hafte hai hain half hame han hand happen happened
happening happens hard has hasnt have havent having hear hence here ho hoga hogi hona honi hoon hope hota hoti
hour however hu huge hun i idea idhar if ill im imagine immediately in including income indeed individual
individuals info information inhone inr installment instalment instalments instead into is isnt issue item items
itself ive ja jab jaega jaegi jaise jaldi jan january jayega jayegi je ji jis jiska jiske jisko jo jul july jun
june just ka kaafi kaisa kaisi kal kam kar kara karao kare karein karna karne karo karu karun karwana karwao ke
keep kept khatam ki kijiye kind kindly kiru kisi know known ko koi kuch kyo kyon kyu kyun l lac lagega lagta
lagte lagti lakh lakhs lao large last later latest law laya le least leaving lekin lena lene less let lets
letter letters like likely limited list little live liya liye ll llp long look looking lot low lower ltd m madam
made mahina mahine mainly major make managing many mar march matter may maybe me mein member mention message
might mil milega mind minute minutes moment monday month monthly months more moreover most mostly msg much must
na naam nahi nahin name named near nearly necessary never new newest next nil no nope normal normally not
nothing nov november now nowadays obviously oct october of off office often old oldest on once one only onto
opinion or order other others otherwise out over overall overview own paas padega padegi padta padti pahucha
pahuncha par part particular particularly pay pehla pehle pehli per perhaps person phir pichla pichle pichli
place places plan please plenty pls plz point poor poora possible possibly prevent previous prime priority
private probably problem proper properly provision puchna pucho put pvt q quarter quarterly quarters question
quick quickly quite quote rahega rahegi raho rakha rakhe rather re reach read ready really reason recent
regarding regular related remainder report reports require rest retaining right roughly rs rule rules run rupees
s saal saara saare saath sabhi sabse sahi said sakta sakte sakti same sari sat sath saturday saw say says second
seconds section see seem seems seen send sent sep sept september serious set several shall share short shortly
should shouldnt show showing si side simple simply since sir sirf six small sms so some somebody somehow someone
something sometimes somewhere soon sorry sort space specific stand start starts state stated states step still
stop stops stuck stuff such suggest sum sun sunday supposed sure ta taak tab tak take taken talk talking te tell
ten term terms text tha than that thats the theek then there therefore theres these thi thik thing things think
this thoda thodi those thought three through throughout thursday thus till time to today todays together toh
tomorrow tonight too took top total toward true truly try tuesday tum tumhara turn two type udhar under unhone
unless unlike until up upto use used using usually v various ve versus very via vs waha wahan waise wait waiting
waits wajah wala wale wali want wanted wants wapas was wasnt watch way wednesday week weekly weeks well were
werent whatever whatsapp whenever wherever whether whichever while white whoever whole why will wise wish with
within wo woh wonder wont word words worked worth would wouldnt wrong ya yaar yaha yahan yeah year yearly years
yes yesterday yet you your yours zyada`.trim();
