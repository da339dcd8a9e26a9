/*
 * Turns a failed write into a sentence for the user. falhaAoLancar separates a refusal by a rule,
 * a missing permission and everything else; mensagemSemPonto drops one final full stop so that the
 * caller can continue the sentence.
 */
import { classeDoErro } from '@/sessao/erros/classes'
import { lerFalha } from '@/sessao/erros/falha'

const MAIOR_DETALHE = 160

const O_QUE_EXIGE = {
  'a troca':
    'Para lançar, a pessoa logada precisa de "Lançar troca de escala" e de poder editar a escala (Admin, RH, Operacional ou Financeiro, com as ações Inserir e Editar).',
  'o remanejo':
    'Remanejar grava os turnos do destino (papel Admin, RH ou Operacional, com Inserir e Editar) e tira os plantões já publicados na origem (Admin ou Operacional, com Excluir).',
}

export function falhaAoLancar(erro: unknown, oQue: keyof typeof O_QUE_EXIGE): string {
  const { codigo, frase } = lerFalha(erro)
  const classe = classeDoErro(erro)
  // Uma regra da escala recusou: a frase já diz o que fazer, e não é caso de suporte.
  if (classe === 'failed-precondition' && frase) return `${frase} Nada foi gravado.`
  // Code and phrase together are cut at MAIOR_DETALHE characters. If both are empty, trim leaves
  // an empty string and the general message falls back to "erro desconhecido".
  const detalhe = `${codigo} ${frase}`.trim().slice(0, MAIOR_DETALHE)
  // Only a permission refusal explains what each operation requires, which is why oQue must be a
  // key of O_QUE_EXIGE.
  return classe === 'permission-denied'
    ? `O servidor recusou ${oQue}. ${O_QUE_EXIGE[oQue]} O Admin ajusta em Usuários & Permissões → grupo ou pessoa. Nada foi gravado. (Detalhe: ${detalhe})`
    : `Não consegui gravar ${oQue}. Recarregue a página e tente de novo; se repetir, mande este detalhe ao suporte: ${detalhe || 'erro desconhecido'}. Nada foi gravado.`
}

/** Para o meio de uma frase. */
export const mensagemSemPonto = (erro: unknown): string =>
  (erro instanceof Error && erro.message.replace(/\.$/, '')) || 'erro ao gravar'
