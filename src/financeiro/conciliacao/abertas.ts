/*
 * Turns reconciliation sessions into the alerts shown to whoever resolves them. It keeps the open
 * ones with pending lines, works out their age in days against the given date, and builds the text
 * and the urgency from that age. The oldest come first, and equal ages are ordered by more pending
 * lines.
 */
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { podeConciliar } from '@/sessao/permissoes/direitos'
import type { SessaoDeConciliacao } from './casar/tipos'

type Sessao = Partial<Omit<SessaoDeConciliacao, 'estado'>> & { id: string; estado: string }

export interface ConciliacaoAberta {
  id: string
  contaId: string | null
  texto: string
  diasAberta: number
  diasParada: number
  pendentes: number
  total: number
  nivel: 'alto' | 'medio' | 'leve'
}

/**
 * A statement that starts and ends on the same day shows one date, and a missing end is left out.
 */
const periodoDoExtrato = ({ de, ate }: Sessao): string =>
  [...new Set([de, ate])].filter(Boolean).map(diaBr).join(' a ') || 'período não informado'

const idadeEmDias = (dias: number): string => {
  if (dias === 0) return 'desde hoje'
  return dias === 1 ? 'há 1 dia' : `há ${dias} dias`
}

/**
 * Six days waiting is still medio; the seventh makes it alto.
 */
const nivelDaEspera = (dias: number) => (dias >= 7 ? 'alto' : dias >= 3 ? 'medio' : 'leve')

/** Os extratos com linhas por resolver, do mais antigo ao mais novo. */
export const conciliacoesAbertas = (sessoes: readonly Sessao[], hoje: Dia): ConciliacaoAberta[] =>
  sessoes
    .filter(({ id, estado, pendentes }) => id && estado === 'aberta' && (pendentes ?? 0) > 0)
    .map((sessao): ConciliacaoAberta => {
      const { id, contaId = null, bancoNome, contaApelido, criadaEm, pendentes = 0 } = sessao
      // A date that gives no difference, or one in the future, counts as 0 days.
      const diasDesde = (instante?: string) => Math.max(0, diasEntre(diaNoFuso(instante), hoje) ?? 0)
      const diasAberta = diasDesde(criadaEm)
      // Without a recorded last action, idle time runs from creation. It affects neither the order
      // nor the level.
      const diasParada = diasDesde(sessao.ultimaAcaoEm ?? criadaEm)
      // Keeps the total from falling below the pending count: 5 pending with no total gives 5.
      const total = Math.max(sessao.total ?? 0, pendentes)
      const linhas = pluralizar(pendentes, 'linha pendente', 'linhas pendentes')
      const texto = `Extrato do ${bancoNome || contaApelido || 'conta'} de ${periodoDoExtrato(sessao)} com ${linhas} ${idadeEmDias(diasAberta)}`
      return { id, contaId, texto, diasAberta, diasParada, pendentes, total, nivel: nivelDaEspera(diasAberta) }
    })
    .sort((a, b) => b.diasAberta - a.diasAberta || b.pendentes - a.pendentes)

/** Quem abre a conciliação é quem a resolve. */
export const veAlertasFinanceiros = podeConciliar
