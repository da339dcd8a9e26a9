/*
 * Takes records through normalization and on to storage, choosing between creating, editing and
 * moving to a new registration. Places are edited under their existing id. A professional's id
 * follows the registration, so changing it means another document, not an edit. Import expects
 * records already normalized and creates them one by one.
 */
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import { mensagemDeErro } from '@/sessao/erros/frases'
import {
  COLECAO_CADASTROS_SAUDE,
  type LocalDeAtendimento,
  normalizarLocalDeAtendimento,
  normalizarProfissional,
  type ProfissionalDeSaude,
  registroNoConselho,
} from './cadastroDeSaude'
import { corrigirRegistroDoProfissional, criarProfissionalSeNaoExiste } from './gravarProfissional'

/* Sem `aberto`, o cadastro como a tela o recebeu, ele é novo. Devolvem a frase do que fizeram, e lançam a do que impede. */

export async function salvarLocal(
  digitado: Partial<LocalDeAtendimento>,
  aberto?: LocalDeAtendimento | null,
): Promise<string> {
  const { local, erros } = normalizarLocalDeAtendimento(digitado)
  if (!local) throw new Error(erros[0])
  // Cleans the opened record like the typed one, so that the two are compared in the same form; a
  // stored record that fails today's checks is used as it stands.
  const ler = (guardado: LocalDeAtendimento) => normalizarLocalDeAtendimento(guardado).local ?? guardado
  await (aberto
    ? gravarEdicao(COLECAO_CADASTROS_SAUDE, aberto.id, ler(aberto), local)
    : addItem(COLECAO_CADASTROS_SAUDE, local))
  return aberto ? 'Local atualizado.' : 'Local cadastrado.'
}

export async function salvarProfissional(
  digitado: Partial<ProfissionalDeSaude>,
  aberto?: ProfissionalDeSaude | null,
): Promise<string> {
  const { profissional, erros } = normalizarProfissional(digitado)
  if (!profissional) throw new Error(erros[0])
  const { id, ...dados } = profissional
  // Creation never overwrites: false means the id is taken, perhaps by an inactive record, and
  // becomes an error here.
  if (!aberto) {
    if (await criarProfissionalSeNaoExiste(profissional)) return 'Profissional cadastrado.'
    throw new Error(`O ${registroNoConselho(profissional)} já está cadastrado — procure também entre os inativos.`)
  }
  // Changing number 1 to 3 turns p_CRM_RJ_1 into p_CRM_RJ_3, so the record moves to a new
  // document.
  if (id !== aberto.id) {
    await corrigirRegistroDoProfissional(aberto.id, profissional)
    return 'Registro corrigido. O cadastro antigo ficou inativo.'
  }
  const ler = (guardado: ProfissionalDeSaude) => normalizarProfissional({ ...guardado, id }).profissional ?? guardado
  await gravarEdicao(COLECAO_CADASTROS_SAUDE, id, ler(aberto), dados, { ler })
  return 'Profissional atualizado.'
}

/**
 * Each record has its own transaction, so those written before a failure remain. Running the
 * import again skips them by id.
 */
export async function importarProfissionais(novos: readonly ProfissionalDeSaude[]): Promise<string> {
  let escritos = 0
  try {
    for (const novo of novos) if (await criarProfissionalSeNaoExiste(novo)) escritos++
  } catch (erro) {
    // The final period is removed because the phrase is placed in the middle of a sentence.
    const porQue = mensagemDeErro(erro, 'importar os profissionais').replace(/\.$/, '')
    throw new Error(
      `${escritos} gravado(s) antes do erro: ${porQue}. Importar de novo não duplica — o registro é a identidade.`,
    )
  }
  // Records not written were already stored: 2 received and 1 written report 1 as already there.
  const presentes = novos.length - escritos
  return `${escritos} profissional(is) importado(s)${presentes ? `; ${presentes} já estava(m) cadastrado(s) e ficaram como estavam` : ''}.`
}
