import type { Funcionario } from '@/cadastro/tipos'
import { ehDiaIso, ehMes, type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { compararTexto } from '@/data/texto/basico'
import type { FolhaFechada } from '../folhaFechada'
import type { LancamentoDaConta } from '../lancamentos/tipos'
import { aDescontarNaFolha, type DecimoFechado, primeiroDiaDoDecimo } from './decimoFechado'

export interface SaldoDoDecimo {
  funcionarioId: string
  nome: string
  ano: number
  empresaId: string
  centavos: number
}

const alcanca = ({ parcela, situacao, ano, ...dias }: DecimoFechado, competencia: Mes): boolean =>
  parcela === 'anual' &&
  situacao === 'fechada' &&
  ehDiaIso(dias.pagamentoEm) &&
  competencia >= primeiroDiaDoDecimo(dias).slice(0, 7) &&
  competencia <= `${ano + 1}-12`

/** Os saldos que a competência pode cobrar: do mês do pagamento a dezembro do ano seguinte. */
export function saldosDoDecimoADescontar(
  fechamentos: readonly DecimoFechado[],
  competencia: Mes,
  daEmpresa?: string | null,
): SaldoDoDecimo[] {
  if (!ehMes(competencia)) return []
  return fechamentos
    .filter(fechamento => alcanca(fechamento, competencia) && (!daEmpresa || fechamento.empresaId === daEmpresa))
    .flatMap(({ ano, empresaId, linhas }) =>
      linhas.flatMap(linha => {
        const [{ funcionarioId, nome }, centavos] = [linha, aDescontarNaFolha(linha)]
        return funcionarioId && centavos ? { funcionarioId, nome, ano, empresaId, centavos } : []
      }),
    )
    .sort((a, b) => compararTexto(a.nome, b.nome))
}

const idDoLancamentoDoSaldoDoDecimo = ({ ano, empresaId }: Pick<SaldoDoDecimo, 'ano' | 'empresaId'>): string =>
  `saldo13-${ano}-${empresaId}`

/**
 * Falso para o 13º de um ano em que ainda só valia o contrato anterior: saiu do acerto dele. Sem nenhum, pagou-se a quem afinal só
 * entrou depois.
 */
export const saldoDoContrato = (
  { id }: Pick<LancamentoDaConta, 'id'>,
  { admissao = '', contratosAnteriores = [] }: Pick<Funcionario, 'admissao' | 'contratosAnteriores'>,
): boolean => id.split('-')[1]! >= admissao.slice(0, 4) || !contratosAnteriores.length

type FolhaQueCobra = Pick<FolhaFechada, 'competencia' | 'reabertaEm' | 'linhas'>

/** O que as folhas fechadas de outros meses já pediram de cada saldo: o que não coube numa segue nas seguintes sozinho. */
function cobradoPorSaldo(folhas: readonly FolhaQueCobra[], competencia: Mes) {
  const cobrados = new Map<string, { centavos: number; ultima: Mes }>()
  for (const folha of folhas)
    for (const { funcionarioId, r } of folha.reabertaEm || folha.competencia === competencia ? [] : folha.linhas)
      for (const { id, natureza, pedidoCentavos, valorCentavos } of r.lancamentos ?? []) {
        if (natureza !== 'descontoSaldoDoDecimo') continue
        const { centavos = 0, ultima = '' } = cobrados.get(`${funcionarioId} ${id}`) ?? {}
        cobrados.set(`${funcionarioId} ${id}`, {
          centavos: centavos + (pedidoCentavos || valorCentavos),
          ultima: [ultima, folha.competencia].sort()[1]!,
        })
      }
  return cobrados
}

/** O desconto de cada saldo, menos o que as folhas fechadas já cobraram dele. */
export function lancamentosDoSaldoDoDecimo(
  fechamentos: readonly DecimoFechado[],
  folhas: readonly FolhaQueCobra[],
  competencia: Mes,
): Map<string, LancamentoDaConta[]> {
  const cobrados = cobradoPorSaldo(folhas, competencia)
  const porPessoa = new Map<string, LancamentoDaConta[]>()
  for (const saldo of saldosDoDecimoADescontar(fechamentos, competencia)) {
    const [{ funcionarioId, ano }, id] = [saldo, idDoLancamentoDoSaldoDoDecimo(saldo)]
    const valorCentavos = saldo.centavos - (cobrados.get(`${funcionarioId} ${id}`)?.centavos ?? 0)
    if (valorCentavos <= 0) continue
    porPessoa.set(funcionarioId, [
      ...(porPessoa.get(funcionarioId) ?? []),
      { id, natureza: 'descontoSaldoDoDecimo', valorCentavos, descricao: `13º de ${ano}`, referencia: null },
    ])
  }
  return porPessoa
}

/**
 * O 13º corrigido depois de cobrado pode dever menos do que se descontou. Diz-se uma vez, na folha do mês em que se fechou de novo,
 * ou na seguinte à última cobrança.
 */
export function saldosDescontadosAMais(
  fechamentos: readonly DecimoFechado[],
  folhas: readonly FolhaQueCobra[],
  competencia: Mes,
): Pick<SaldoDoDecimo, 'funcionarioId' | 'centavos'>[] {
  const cobrados = cobradoPorSaldo(folhas, competencia)
  return fechamentos
    .filter(fechamento => alcanca(fechamento, competencia))
    .flatMap(({ ano, empresaId, linhas, fechadaEm }) => {
      const id = idDoLancamentoDoSaldoDoDecimo({ ano, empresaId })
      const devidos = new Map(linhas.map(linha => [linha.funcionarioId, aDescontarNaFolha(linha)]))
      return [...cobrados].flatMap(([chave, { centavos: cobrado, ultima }]) => {
        const funcionarioId = chave.slice(0, -id.length - 1)
        const centavos = cobrado - (devidos.get(funcionarioId) ?? 0)
        const mes = [diaNoFuso(fechadaEm).slice(0, 7), proximaCompetencia(ultima)].sort()[1]
        return chave === `${funcionarioId} ${id}` && centavos > 0 && mes === competencia
          ? { funcionarioId, centavos }
          : []
      })
    })
}
