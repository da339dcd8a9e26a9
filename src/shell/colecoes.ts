/*
 * Adds this area's document types to the shared collection maps by module augmentation, so the
 * declarations exist for type checking and produce no code at run time.
 */
import type { Grupo, PerfilDeUsuario } from '@/sessao/tipos'
import type { Aparelho } from './aparelho/aparelho'
import type { IdentidadeGuardada } from './identidade/identidade'

declare module '@nuvem/comum/colecoes' {
  interface Colecoes {
    aparelhos: Aparelho
    aparelhos_segredos: { id: string; segredo: string }
    grupos: Grupo
    usuarios: PerfilDeUsuario & { id: string }
  }
  interface Documentos {
    layout: IdentidadeGuardada
  }
}
