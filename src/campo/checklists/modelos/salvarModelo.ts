/*
 * Saves the template form, either as an edit of an existing document or as a new one that records
 * its creator. Both paths build the record with blank items removed; validation is a separate
 * step, errosDoModelo.
 */
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import type { Ator } from '@/sessao/permissoes/ator'
import { type FormularioDoModelo, itensComNome, type NomesDoModelo, registroDoModelo } from './formularioDoModelo'

interface Salvamento {
  /** Nulo num modelo novo. */
  id: string | null
  form: FormularioDoModelo
  aoAbrir: FormularioDoModelo
  nomesDe: (form: FormularioDoModelo) => NomesDoModelo
}

/** Grava o modelo; quem o cria fica dono dele. */
export async function salvarModelo(quem: Pick<Ator, 'uid' | 'nome'>, { id, form, aoAbrir, nomesDe }: Salvamento) {
  const registro = (de: FormularioDoModelo) => registroDoModelo({ ...de, itens: itensComNome(de) }, nomesDe(de))
  const novo = registro(form)
  // The opening state is converted exactly like the new one, so trimming or dropped blanks do not
  // look like edits. Both records say 'Ativo', so comparing them cannot reveal a paused template;
  // status is passed separately for that reason.
  if (id) await gravarEdicao('checklists', id, registro(aoAbrir), novo, { sempre: { status: novo.status } })
  else await addItem('checklists', { ...novo, criadoPorUid: quem.uid, criadoPorNome: quem.nome })
  return 'Modelo salvo.'
}
