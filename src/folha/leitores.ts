import type { Leitores } from '@/sessao/permissoes/leitores'
import type { MarcaDoPortal } from './contracheques/contracheque'

/** Os papéis de uma empresa anterior abrem com o logo e a cor dela; o resto é de quem lá está. */
export const LEITORES_DA_MARCA: Leitores<MarcaDoPortal, 'todos' | 'da-empresa'> = {
  id: 'todos',
  logoDataUrl: 'todos',
  cor: 'todos',
  nome: 'da-empresa',
  atualizadoEm: 'da-empresa',
}
