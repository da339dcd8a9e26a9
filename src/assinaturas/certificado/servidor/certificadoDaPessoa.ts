export const OID_DO_CPF = '2.16.76.1.3.1'
