import { formatarCnpj, limparDocumento } from '@/data/texto/documento'

/** O cadastro aceita CNPJ com letras; sem elas, num campo numérico, ele seria o de outra empresa. */
export const cnpjComLetras = (cnpj: string, operadora: string): string | false =>
  /\D/.test(limparDocumento(cnpj)) &&
  `o CNPJ da empresa (${formatarCnpj(cnpj)}) tem letras, e o arquivo da ${operadora} só aceita números nesse campo — faça o pedido pelo portal.`
