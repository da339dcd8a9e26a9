import type { Leitores } from '@/sessao/permissoes/leitores'
import type { AjusteDeFrequencia } from '../tipos'

export const LEITORES_DO_AJUSTE: Leitores<AjusteDeFrequencia, 'todos' | 'dp'> = {
  id: 'todos',
  funcionarioId: 'todos',
  data: 'todos',
  status: 'todos',
  anterior: 'todos',
  porUid: 'todos',
  porNome: 'todos',
  em: 'todos',
  autoriaConferida: 'todos',
  demo: 'todos',
  // É texto livre, e muitas vezes conta uma doença: lê-o quem lê os das ausências.
  motivo: 'dp',
}
