import { addItem, updateItem } from '@/data/gravacao/itens'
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

/* Sem `id`, o cadastro é novo. Devolvem a frase do que fizeram, e lançam a do que impede. */

export async function salvarLocal(digitado: Partial<LocalDeAtendimento>): Promise<string> {
  const { local, erros } = normalizarLocalDeAtendimento(digitado)
  if (!local) throw new Error(erros[0])
  await (digitado.id
    ? updateItem(COLECAO_CADASTROS_SAUDE, digitado.id, local)
    : addItem(COLECAO_CADASTROS_SAUDE, local))
  return digitado.id ? 'Local atualizado.' : 'Local cadastrado.'
}

export async function salvarProfissional(digitado: Partial<ProfissionalDeSaude>): Promise<string> {
  const { profissional, erros } = normalizarProfissional(digitado)
  if (!profissional) throw new Error(erros[0])
  const { id, ...dados } = profissional
  if (!digitado.id) {
    if (await criarProfissionalSeNaoExiste(profissional)) return 'Profissional cadastrado.'
    throw new Error(`O ${registroNoConselho(profissional)} já está cadastrado — procure também entre os inativos.`)
  }
  if (id !== digitado.id) {
    await corrigirRegistroDoProfissional(digitado.id, profissional)
    return 'Registro corrigido. O cadastro antigo ficou inativo.'
  }
  await updateItem(COLECAO_CADASTROS_SAUDE, id, dados)
  return 'Profissional atualizado.'
}

export async function importarProfissionais(novos: readonly ProfissionalDeSaude[]): Promise<string> {
  let escritos = 0
  try {
    for (const novo of novos) if (await criarProfissionalSeNaoExiste(novo)) escritos++
  } catch (erro) {
    const porQue = mensagemDeErro(erro, 'importar os profissionais').replace(/\.$/, '')
    throw new Error(
      `${escritos} gravado(s) antes do erro: ${porQue}. Importar de novo não duplica — o registro é a identidade.`,
    )
  }
  const presentes = novos.length - escritos
  return `${escritos} profissional(is) importado(s)${presentes ? `; ${presentes} já estava(m) cadastrado(s) e ficaram como estavam` : ''}.`
}
