/** Words of questions that say nothing by themselves, in English and in Hindi written in Latin letters. */
export const FILLER_WORDS =
  `stuck terms term form used paas band vs versus pahucha pahuncha aaya against sabse sabhi 
a aaj aap aapka aapke aapko abhi able about above across act actually after again agar agla agle ago aisa all
almost along already also although always am among amount an and annual annually another any anybody anything
anyway anywhere apka apko apr april are around as asap ask asked at aug august aur away ay ba back bahut bana
bataiye batana batao bataye be became because become been before begin being believe below beside best better
between bhai bhejo bhi big bit bohot bol bolna bolo both bring bro but by can cannot cant certain certainly
chahta chahte chahti chaiye chal check clear come coming companies company could couple course cr crore
current currently da dard day days de dear dec december decide dedo dekho dena dene deni despite detail
details did didnt different dijiye dikhao din dino diya diye diyi do does don dont doubt down during each
either else end enough especially etc even eventually ever every everything exact exactly except fact far fast
feb february feel few file find first five follow for forget four friday friend from full fully fy galat
general generally get getting give given gives go goes going gone good got guess guys ha haan had hafta hafte
hai hain half hame han hand happen happened happening happens hard has have having hear hence here ho hoga
hogi hona honi hoon hope hota hoti hour however hu huge hun i idea idhar if ill im imagine immediately in
including indeed individual individuals info information inhone inr installment instalment instalments instead
into is isnt issue item items itself ive ja jab jaise jaldi jan january je ji jis jiska jiske jisko jo jul
july jun june just ka kaafi kaisa kaisi kal kam kar kara karao karna karne karo karu karun karwana karwao ke
keep kept khatam ki kijiye kind kindly kiru kisi know known ko kuch kyon kyu kyun l lac lagega lagta lagte
lagti lakh lakhs lao large last later latest law laya le least lekin lena lene less let lets like likely list
little live liya liye ll llp long longer look looking lot low lower ltd m madam made mahina mahine mainly
major make many mar march matter may maybe me mein mention message might mil milega mind minute minutes moment
monday month monthly months more moreover most mostly msg much must na naam nahi nahin name named near nearly
necessary never new next no nope normal normally not nothing nov november now nowadays obviously oct october
of off often ok okay old on once one only onto opinion or order other others otherwise out over overall
overview own par part particular particularly pay per perhaps person phir plan plate please plenty pls plz
point poor poora possible possibly previous priority private probably problem proper properly provision puchna
pucho put pvt q quarter quarterly quarters question quick quickly quite quote rahega rahegi raho rakha rakhe
rather re reach read ready really reason recent regarding regular related reply require respond rest right
roughly rs rule rules run rupees s saal saath sahi said same sat sath saturday saw say says second seconds
section see seem seems seen send sent sep sept september serious set several shall short shortly should show
showing si simple simply since sir sirf six slow small sms so some somebody somehow someone something
sometimes somewhere soon sop sorry sort specific stand step still stop stuff such suggest sum sun sunday
supposed sure ta taak tab tak take taken talk talking te tell ten text tha than that thats the theek then
there therefore theres these thi thik thing things think this thoda thodi those thought three through
throughout thursday thus till time to today todays together toh tomorrow tonight too took top total toward
true truly try tuesday tum tumhara turn two type udhar under unhone unless unlike until up upto use using
usually v various ve very via waha wahan waise wait waiting waits wajah wala wale wali want wanted wants wapas
was watch way wednesday week weekly weeks well were whatever whatsapp whenever wherever whether whichever
while whoever whole will wise wish with within without wo woh wonder word words worth would wrong ya yaar yaha
yahan yeah year yearly years yes yesterday yet you your yours`.trim();
