import { limparDocumento } from '@/data/texto/documento'

export class RemessaRecusada extends Error {
  constructor(motivo: string) {
    super(`REMESSA NÃO GERADA — ${motivo}`)
  }
}

export const brancos = (largura: number): string => ' '.repeat(largura)

export const zeros = (largura: number): string => '0'.repeat(largura)

/** O banco conta bytes: um acento ou uma quebra de linha tiraria do lugar todas as colunas seguintes. */
export const texto = (valor: string | undefined, largura: number): string =>
  (valor ?? '')
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .replace(/[^!-~]+/g, ' ')
    .trim()
    .toUpperCase()
    .slice(0, largura)
    .padEnd(largura)

/** Cortado, seria outro valor ou outra conta. */
function alinhar(valor: string, largura: number): string {
  const util = valor.replace(/^0+/, '')
  if (util.length > largura) throw new RemessaRecusada(`${valor} não cabe nas ${largura} posições do campo do banco.`)
  return util.padStart(largura, '0')
}

export function numero(valor: string | number | undefined, largura: number): string {
  if (typeof valor === 'number' && !(Number.isSafeInteger(valor) && valor >= 0))
    throw new RemessaRecusada(`${valor} não é um número que o banco aceite.`)
  return alinhar(String(valor ?? '').replace(/\D/g, ''), largura)
}

/** Como um número, mas o CNPJ novo tem letras. */
export const inscricao = (documento: string | undefined): string => alinhar(limparDocumento(documento), 14)
