import { Selo } from '@/data/ui/avisos/Selo'
import type { Ocorrencia } from '../tipos'

/** O que ainda não foi aprovado, ou foi recusado, não desconta nem abona. */
export function SeloDaAusencia({ ausencia: { status, aprovacao } }: { ausencia: Ocorrencia }) {
  if (aprovacao === 'pendente') return <Selo tom="atencao">espera aprovação</Selo>
  if (aprovacao === 'recusada') return <Selo>recusada</Selo>
  return status === 'Falta' ? <Selo tom="grave">desconta</Selo> : <Selo tom="ok">abonada</Selo>
}
