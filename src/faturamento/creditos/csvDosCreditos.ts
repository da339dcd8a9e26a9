import { centavosParaCsv } from '@/data/csv/csv'
import type { CreditoDeRetencao } from './creditosDeRetencao'

export interface CreditoNaTela extends CreditoDeRetencao {
  clienteNome: string
  numero?: string
}

// Os campos vão sem aspas: o que veio de fora não pode abrir outra coluna, outra linha nem uma fórmula.
const campo = (texto: string) =>
  texto
    .replaceAll(';', ',')
    .replace(/[\r\n]+/g, ' ')
    .replace(/^(?=\s*[=+\-@"])/, "'")

const linha = (credito: CreditoNaTela) =>
  [
    credito.competencia ?? '',
    credito.clienteNome,
    credito.numero || credito.faturaId,
    credito.retidoEm?.slice(0, 10) ?? '',
    centavosParaCsv(credito.valorCentavos),
    credito.estado,
    credito.compensadoEm?.slice(0, 10) ?? '',
  ]
    .map(campo)
    .join(';')

export const csvDosCreditos = (creditos: readonly CreditoNaTela[]): string =>
  ['Competencia;Cliente;Fatura;Retido em;Valor;Estado;Compensado em', ...creditos.map(linha)].join('\r\n')
