import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { OPERACAO } from '@/sessao/permissoes/conjuntos'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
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

/** Quem só tem o aplicativo de campo age por ele, com o direito de cada aba. */
export const cuidaDaAgenda = (ator: Ator): boolean =>
  leColecaoInteira('eventos', ator) && podeAbrir(ator.role, 'eventos', ator.permissoes, ator.isSuperAdmin)

/**
 * As casas, os contratantes, as rotas, os fornecedores e as fotos da porta: todo o escritório os lê, e só os muda quem cuida da
 * operação. As telas perguntam o mesmo antes de oferecer um botão.
 */
export const cuidaDaOperacao = (quem: Ator | null, acao: string): boolean =>
  !!quem && temPapel(quem, ...OPERACAO) && atorPode(quem, acao)

export const mudaOsAjustes = (quem: Ator): boolean => cuidaDaOperacao(quem, 'editar')
