import { type Dia, somarDias } from '@/data/calendario/dias'
import { diasUteisEntre, proximoDiaUtil, ultimoDiaUtilAte } from '@/data/calendario/diasUteis'
import type { Calendario } from '@/data/calendario/feriados'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { type ContaFinanceira, ehCaixa } from '../../contas/tipos'
import type { ExtratoImportado } from '../tipos'

const PRAZO_PADRAO = 1
/** Sem extrato nenhum, nem a conta aberta hoje passa por conferida. */
const ATRASO_MINIMO_SEM_EXTRATO = 2
const NIVEIS = ['em-dia', 'atencao', 'atrasado'] as const

type Conta = Pick<ContaFinanceira, 'id' | 'apelido' | 'conciliadoAte' | 'conciliadoPor' | 'regraExtrato'> & {
  criadoEm?: unknown
}
type Historico = readonly Pick<ExtratoImportado, 'contaId' | 'ate' | 'importadoPor' | 'importadoEm' | 'excluido'>[]

export interface FrescorDoExtrato {
  contaId: string
  apelido: string
  conciliadoAte: Dia | null
  conciliadoPor: string | null
  deveCobrirAte: Dia
  diasUteisAtrasados: number
  nivel: (typeof NIVEIS)[number]
  nuncaImportado: boolean
  texto: string
  /** O mesmo em poucas palavras, ao lado do nome da conta. */
  resumo: string
}

/** Até que dia a conta foi conferida com o banco: o carimbo dela, ou um extrato guardado que vá mais longe. */
export function conciliadoAteDaConta(conta: Conta, historico: Historico = []) {
  const ate: Dia | null = conta.conciliadoAte?.slice(0, 10) || null
  let coberto = { ate, por: (ate && conta.conciliadoPor) || null, importadoEm: null as Dia | null, doHistorico: false }
  for (const extrato of historico) {
    if (extrato.contaId !== conta.id || extrato.excluido || !extrato.ate) continue
    const importadoEm = diaNoFuso(extrato.importadoEm) || null
    // O extrato "do mês" diz que vai até o dia 31, mas só traz o que havia quando foi baixado.
    const ate = importadoEm && importadoEm < extrato.ate ? importadoEm : extrato.ate
    if (ate > (coberto.ate ?? '')) coberto = { ate, por: extrato.importadoPor || null, importadoEm, doHistorico: true }
  }
  return coberto
}

export function frescorDoExtrato(
  conta: Conta,
  hoje: Dia,
  calendario: Calendario = {},
  historico: Historico = [],
): FrescorDoExtrato {
  // No Carnaval o banco não abre, e não há extrato a cobrar.
  const doBanco = { ...calendario, bancario: true }
  const folga = Math.max(1, Math.round(conta.regraExtrato?.prazoDiasUteis || PRAZO_PADRAO)) - 1
  const prazo = ultimoDiaUtilAte(somarDias(hoje, -1), doBanco)
  const { ate, por, importadoEm } = conciliadoAteDaConta(conta, historico)
  const semConferir = ate
    ? diasUteisEntre(ate, prazo, doBanco)
    : Math.max(ATRASO_MINIMO_SEM_EXTRATO, diasUteisEntre(diaNoFuso(conta.criadoEm), prazo, doBanco))
  const diasUteisAtrasados = Math.max(0, semConferir - folga)
  const apelido = conta.apelido || 'conta'

  function situacao(): string {
    if (!ate) return 'nenhum extrato foi importado ainda — o banco e o sistema nunca foram conferidos.'
    if (!diasUteisAtrasados) return `extrato em dia (cobre até ${diaBr(ate)}).`
    const importado = importadoEm && importadoEm > ate ? `, importado em ${diaBr(importadoEm)},` : ''
    const inicio = proximoDiaUtil(somarDias(ate, 1), doBanco)
    const dias = pluralizar(semConferir, 'dia útil', 'dias úteis')
    return `o último extrato${importado} cobre só até ${diaBr(ate)} — o movimento de ${diaBr(inicio)} a ${diaBr(prazo)} (${dias}) ainda não foi conferido com o banco.`
  }

  const quantoFalta = diasUteisAtrasados ? `${pluralizar(semConferir, 'dia útil', 'dias úteis')} em falta` : 'em dia'

  return {
    contaId: conta.id,
    apelido,
    conciliadoAte: ate,
    conciliadoPor: por,
    deveCobrirAte: prazo,
    diasUteisAtrasados,
    nivel: NIVEIS[diasUteisAtrasados] ?? 'atrasado',
    nuncaImportado: !ate,
    texto: `${apelido}: ${situacao()}`,
    resumo: ate ? `Extrato até ${diaBr(ate).slice(0, 5)} · ${quantoFalta}` : 'Nenhum extrato importado ainda',
  }
}

/** A conta de que se cobra extrato. O caixa se confere contando, e o cartão fecha uma vez por mês. */
export const contaComExtrato = (conta: Pick<ContaFinanceira, 'tipo' | 'ativo'>): boolean =>
  conta.ativo !== false && !ehCaixa(conta) && conta.tipo !== 'cartao'

/** Da mais atrasada para a menos. */
export const extratosAtrasados = (
  contas: readonly ContaFinanceira[],
  hoje: Dia,
  calendario: Calendario = {},
  historico: Historico = [],
): FrescorDoExtrato[] =>
  contas
    .filter(contaComExtrato)
    .map(conta => frescorDoExtrato(conta, hoje, calendario, historico))
    .filter(({ nivel }) => nivel !== 'em-dia')
    .sort((a, b) => b.diasUteisAtrasados - a.diasUteisAtrasados)
