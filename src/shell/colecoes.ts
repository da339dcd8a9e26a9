import type { Grupo, PerfilDeUsuario } from '@/sessao/tipos'
import type { Aparelho } from './aparelho/aparelho'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    aparelhos: Aparelho
    grupos: Grupo
    usuarios: PerfilDeUsuario & { id: string }
  }
}
