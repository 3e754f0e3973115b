import type { Firm } from './firmTable.ts';

const citiesOf = (names: string) => new Set(names.split(',').map(plain));
const plain = (name: string) => name.toLowerCase().replaceAll(/[^a-z]/g, '');

// The government's own classes of cities, with former and present names.
const CLASS_A = citiesOf(`
  Ahmedabad, Bangalore, Bengaluru, Bombay, Calcutta, Chennai, Delhi, Hyderabad, Kolkata, Madras, Mumbai, New Delhi,
  Poona, Pune, Secunderabad`);
const CLASS_B = citiesOf(`
  Agra, Ajmer, Aligarh, Allahabad, Amravati, Amritsar, Asansol, Aurangabad, Bareilly, Baroda, Belagavi, Belgaum, Bhavnagar,
  Bhilai, Bhiwandi, Bhopal, Bhubaneswar, Bikaner, Bokaro, Calicut, Chandigarh, Chhatrapati Sambhajinagar, Cochin,
  Coimbatore, Cuttack, Dehradun, Dhanbad, Durgapur, Erode, Faridabad, Firozabad, Ghaziabad, Gorakhpur, Gulbarga, Guntur,
  Gurgaon, Gurugram, Guwahati, Gwalior, Hubballi, Hubli, Indore, Jabalpur, Jaipur, Jalandhar, Jammu, Jamnagar, Jamshedpur,
  Jhansi, Jodhpur, Kalaburagi, Kannur, Kanpur, Kochi, Kolhapur, Kollam, Kota, Kozhikode, Lucknow, Ludhiana, Madurai,
  Malappuram, Malegaon, Mangalore, Mangaluru, Meerut, Moradabad, Mysore, Mysuru, Nagpur, Nanded, Nashik, Nellore, Noida,
  Patna, Prayagraj, Puducherry, Raipur, Rajkot, Ranchi, Rourkela, Saharanpur, Salem, Sangli, Siliguri, Solapur, Srinagar,
  Surat, Thiruvananthapuram, Thrissur, Tiruchirappalli, Tiruppur, Trivandrum, Ujjain, Vadodara, Varanasi, Vasai-Virar,
  Vijayawada, Visakhapatnam, Warangal`);

/** Fees follow the size of the city. */
export const cityClassOf = (city: string): Firm['cityClass'] => {
  const name = plain(city);
  if (CLASS_A.has(name)) return 'A';
  return CLASS_B.has(name) ? 'B' : 'C';
};
