import { ErroDaNuvem } from '@nuvem/comum/erros'
import { type ClasseDoErro, classeDoErro } from './classes'
import { lerFalha } from './falha'
import { faltouUmPedaco, NAO_CHEGOU_INTEIRA } from './pedacoQueFaltou'

type Frase = (oQueSeFazia: string) => string

const concluir = (oQueSeFazia: string) => oQueSeFazia || ' concluir'

const FRASES: Record<Exclude<ClasseDoErro, ''>, Frase> = {
  'permission-denied': a =>
    `O servidor recusou${a}: seu usuário não tem permissão para isso. Peça a um Admin — quem libera é o papel, não a tela.`,
  unauthenticated: () => 'Sua sessão expirou. Entre de novo e repita a operação.',
  unavailable: () => 'Sem conexão com o servidor agora. O que você digitou não se perdeu — tente de novo em instantes.',
  'deadline-exceeded': () => 'O servidor demorou demais para responder. Tente de novo; se repetir, avise o suporte.',
  'resource-exhausted': () => 'O sistema atingiu o limite de operações do momento. Espere um minuto e tente de novo.',
  'failed-precondition': a =>
    `Não deu para${concluir(a)}: alguma condição mudou desde que a tela abriu. Recarregue e confira antes de repetir.`,
  'not-found': () => 'O registro não existe mais — alguém pode tê-lo excluído enquanto a tela estava aberta.',
  'already-exists': () => 'Já existe um registro com esse identificador.',
  'invalid-argument': () => 'Algum campo foi recusado pelo servidor. Confira o formulário e tente de novo.',
}

/**
 * A frase que a pessoa lê. `oQueSeFazia` completa a frase: "gravar o perfil", "montar o pedido"; `semMotivo` é a frase
 * inteira para a falha que não diz nada de si.
 */
export function mensagemDeErro(erro: unknown, oQueSeFazia?: string, semMotivo?: string): string {
  const complemento = oQueSeFazia ? ` ${oQueSeFazia}` : ''
  const propria = primeiraFalta(erro) || ((ehRecusa(erro) || faltouUmPedaco(erro)) && mensagemPropria(erro))
  if (propria) return propria
  const classe = classeDoErro(erro)
  if (classe) return FRASES[classe](complemento)
  return mensagemPropria(erro) || semMotivo || `Não consegui${concluir(complemento)}.`
}

/** Uma função ou uma regra de gravação do servidor recusou, com a frase já escrita para quem a lê. */
export const ehRecusa = (erro: unknown): erro is ErroDaNuvem =>
  erro instanceof ErroDaNuvem && erro.code === 'failed-precondition'

/** O que uma função do servidor diz do primeiro campo que não aceitou. */
function primeiraFalta(erro: unknown): string | undefined {
  const detalhes = (erro as { details?: unknown } | null | undefined)?.details
  if (classeDoErro(erro) !== 'invalid-argument' || !Array.isArray(detalhes)) return
  return detalhes.find((detalhe): detalhe is { mensagem: string } => !!detalhe?.mensagem)?.mensagem
}

/** Para completar "Não consegui …: ": as palavras do próprio erro, sem o ponto final. */
export const motivoDoErro = (erro: unknown): string => mensagemPropria(erro).replace(/\.$/, '') || 'erro desconhecido'

/** O caminho do documento é para o sistema. */
const mensagemPropria = (erro: unknown): string =>
  faltouUmPedaco(erro) ? NAO_CHEGOU_INTEIRA : lerFalha(erro).frase.replace(/ \(\/documents\/[^)]*\)/, '')

/** Nas páginas abertas por link, o que o servidor responde já é para a pessoa: o link que venceu, as tentativas demais. */
export const mensagemDoLink = (erro: unknown, semMotivo?: string): string =>
  (['not-found', 'failed-precondition', 'resource-exhausted'].includes(classeDoErro(erro)) && mensagemPropria(erro)) ||
  mensagemDeErro(erro, 'falar com o servidor', semMotivo)

export function mensagemDeErroDaFatura(erro: unknown, oQueSeFazia: string): string {
  if (classeDoErro(erro) !== 'permission-denied') return mensagemDeErro(erro, oQueSeFazia)
  return `O servidor recusou ${oQueSeFazia}. Esta ação pode ter passado a ser feita pelo servidor (emitir, numerar, juntar em cobrança, mudar o contrato da fatura) — atualize a página (F5) e tente de novo. Se continuar, peça a um Admin: quem libera é o papel, não a tela.`
}
