/*
 * Matches each line of a closed payroll with a fresh calculation by funcionarioId and reports the
 * people whose amounts no longer agree. Each pair runs through one table of labelled amounts, and
 * a person with no differing amount is dropped. The walk starts from the closed lines, so someone
 * found just in the fresh calculation does not appear.
 */
import { itensDosLancamentos } from '../calculo/resultado'
import type { ResultadoDaFolha } from '../calculo/tipos'
import type { FolhaFechada } from '../folhaFechada'

export interface VerbaQueMudou {
  rotulo: string
  de: number
  para: number
}

export interface PessoaQueMudou {
  funcionarioId: string
  funcionarioNome: string
  liquidoFechado: number
  liquidoAgora: number
  diferenca: number
  verbas: VerbaQueMudou[]
}

/**
 * Entries on the 'provento' side add and the others subtract: 100_00 of 'provento' and 30_00 of
 * the other side give 70_00.
 */
const saldoDosLancamentos = (r: ResultadoDaFolha) =>
  itensDosLancamentos(r).reduce((saldo, { lado, centavos }) => saldo + (lado === 'provento' ? centavos : -centavos), 0)

const ITENS_DA_COMPARACAO: [rotulo: string, valor: (r: ResultadoDaFolha) => number][] = [
  ['Salário base', r => r.salarioBase],
  ['Periculosidade', r => r.periculosidade],
  ['Insalubridade', r => r.insalubridade],
  ['Adicional noturno', r => r.adicionalNoturno],
  ['Hora extra', r => r.horaExtra],
  ['Desconto de faltas', r => r.descontoFaltas],
  ['INSS', r => r.inss],
  ['IRRF', r => r.irrf],
  ['Vale-transporte', r => r.descontoVT],
  ['Vale-refeição', r => r.descontoVR],
  ['Lançamentos (saldo)', saldoDosLancamentos],
  ['Líquido', r => r.liquido],
]

function verbasQueMudaram(pago: ResultadoDaFolha, agora: ResultadoDaFolha | undefined): VerbaQueMudou[] {
  if (!agora)
    return [{ rotulo: 'Saiu do cálculo (desligado ou excluído depois do fechamento)', de: pago.liquido, para: 0 }]
  // A missing or NaN amount becomes 0, so a field absent on one side and zero on the other is no
  // change.
  return ITENS_DA_COMPARACAO.map(([rotulo, valor]) => ({
    rotulo,
    de: valor(pago) || 0,
    para: valor(agora) || 0,
  })).filter(({ de, para }) => de !== para)
}

/** Quem foi pago de um jeito e hoje sairia de outro, da maior diferença para a menor. */
export function compararFechadaComAgora(
  fechada: Pick<FolhaFechada, 'linhas'> | null | undefined,
  linhasDeAgora: readonly { funcionarioId: string; r: ResultadoDaFolha }[],
): PessoaQueMudou[] {
  const deAgora = new Map(linhasDeAgora.map(({ funcionarioId, r }) => [funcionarioId, r]))
  return (fechada?.linhas ?? [])
    .map(({ funcionarioId, funcionarioNome, r }) => {
      const agora = deAgora.get(funcionarioId)
      // Someone gone from the calculation counts as 0 now: a closed net of 2000_00 gives a
      // diferenca of -2000_00.
      const liquidoAgora = agora?.liquido ?? 0
      return {
        funcionarioId,
        funcionarioNome,
        liquidoFechado: r.liquido,
        liquidoAgora,
        diferenca: liquidoAgora - r.liquido,
        verbas: verbasQueMudaram(r, agora),
      }
    })
    .filter(({ verbas }) => verbas.length)
    .sort((a, b) => Math.abs(b.diferenca) - Math.abs(a.diferenca))
}
