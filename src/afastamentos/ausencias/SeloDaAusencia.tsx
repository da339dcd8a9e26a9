import { Selo } from '@/data/ui/avisos/Selo'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { linkDoDiaNoPosto } from '@/escalas/agenda/celulas'
import { direitosNaAgenda } from '@/escalas/agenda/direitosNaAgenda'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { motivoDaAusencia } from '@/escalas/jornada/motivosDeAusencia'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'

/** Decide-se no dia do posto, onde também se vê quem ficou no lugar. */
function EsperaAprovacao({ ausencia: { postoId, data } }: { ausencia: Ausencia }) {
  const { ator, role, permissoes, isSuperAdmin } = useAuth()
  const decide =
    !!ator && direitosNaAgenda(ator).aprovarFalta && podeAbrir(role, 'agenda-escala', permissoes, isSuperAdmin)
  return (
    <span className="inline-flex flex-wrap items-center gap-x-2">
      <Selo tom="atencao">espera aprovação</Selo>
      {decide && postoId && <LinkDeRota to={linkDoDiaNoPosto(postoId, data)}>Decidir</LinkDeRota>}
    </span>
  )
}

interface Props {
  ausencia: Ausencia
  /** A que já abona o dia de uma que espera aprovação: dela, ninguém espera mais nada. */
  jaAbonadaPor: Ausencia | undefined
}

/** O que ainda não foi aprovado, ou foi recusado, não desconta nem abona. */
export function SeloDaAusencia({ ausencia, jaAbonadaPor }: Props) {
  const { status, aprovacao } = ausencia
  if (aprovacao === 'recusada') return <Selo>recusada</Selo>
  if (aprovacao === 'pendente' && !jaAbonadaPor) return <EsperaAprovacao ausencia={ausencia} />
  if (aprovacao === 'pendente') {
    const motivo = jaAbonadaPor?.motivo
    return <Selo>{!motivo || motivoDaAusencia(motivo).atestado ? 'vale o atestado' : 'dia já abonado'}</Selo>
  }
  return status === 'Falta' ? <Selo tom="grave">desconta</Selo> : <Selo tom="ok">abonada</Selo>
}
