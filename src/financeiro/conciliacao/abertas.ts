import { type Dia, diasEntre } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import type { Permissoes } from '@/sessao/tipos'

/** Coleção `conciliacoes`: um extrato importado e as linhas dele que faltam resolver. */
export interface SessaoDeConciliacao {
  id: string
  estado: string
  contaId?: string
  contaApelido?: string
  bancoNome?: string
  de?: Dia
  ate?: Dia
  pendentes?: number
  criadaEm?: string
}

export interface ConciliacaoAberta {
  id: string
  contaId: string | null
  texto: string
  diasAberta: number
  pendentes: number
}

const periodoDoExtrato = ({ de = '', ate = '' }: SessaoDeConciliacao): string =>
  [...new Set([de, ate])].filter(Boolean).map(diaBr).join(' a ') || 'período não informado'

const idadeEmDias = (dias: number): string => {
  if (dias === 0) return 'desde hoje'
  return dias === 1 ? 'há 1 dia' : `há ${dias} dias`
}

/** Os extratos com linhas por resolver, do mais antigo ao mais novo. */
export const conciliacoesAbertas = (sessoes: readonly SessaoDeConciliacao[], hoje: Dia): ConciliacaoAberta[] =>
  sessoes
    .filter(({ id, estado, pendentes }) => id && estado === 'aberta' && (pendentes ?? 0) > 0)
    .map(sessao => {
      const { id, contaId = null, bancoNome, contaApelido, criadaEm, pendentes = 0 } = sessao
      const diasAberta = Math.max(0, diasEntre(diaNoFuso(criadaEm), hoje) ?? 0)
      const linhas = pluralizar(pendentes, 'linha pendente', 'linhas pendentes')
      const texto = `Extrato do ${bancoNome || contaApelido || 'conta'} de ${periodoDoExtrato(sessao)} com ${linhas} ${idadeEmDias(diasAberta)}`
      return { id, contaId, texto, diasAberta, pendentes }
    })
    .sort((a, b) => b.diasAberta - a.diasAberta || b.pendentes - a.pendentes)

/** Quem abre a conciliação é quem a resolve. */
export const veAlertasFinanceiros = (
  role: string | null | undefined,
  permissoes?: Permissoes | null,
  isSuperAdmin = false,
): boolean => podeAbrir(role, 'conciliacao', permissoes, isSuperAdmin)
