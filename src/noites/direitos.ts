import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { podeAbrir } from '@/sessao/permissoes/decidir'

const BASE = 'eventos-campo'

/** A quem só tem uma função, ela abre o aplicativo, sem lhe dar o que vem com a base. */
const soEntraPorUmaAba = ({ role, permissoes, isSuperAdmin }: Ator): boolean => {
  const modulos = permissoes?.modulos ?? []
  return role !== 'Admin' && !isSuperAdmin && modulos.length > 0 && !modulos.includes(BASE)
}

/** Vê uma parte do aplicativo de eventos. */
export const abreAba = (ator: Ator, aba: string): boolean =>
  podeAbrir(ator.role, aba, ator.permissoes, ator.isSuperAdmin) && !(aba === BASE && soEntraPorUmaAba(ator))

/** E faz o que ela faz. */
export const temAba = (ator: Ator, aba: string): boolean =>
  !ator.soOlha && atorPode(ator, 'editar') && abreAba(ator, aba)
