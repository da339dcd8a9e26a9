/*
 * Works out the five activation steps and which one comes next, from a snapshot of the vinculos,
 * the flags and the current time. Each step is a function of that same state and judges its own
 * completion without looking at the others. Nothing is read or stored here, so the same state
 * gives the same list.
 */
import { diaBr } from '@/data/calendario/textos'
import { conviteVenceu, DIAS_DO_CONVITE, nomeDoContador, vinculoValeEm } from '../convidar/vinculo'
import type { AcessoDoContador } from '../tipos'
import type { ChaveDaAba } from './centralDoAmbiente'

export interface PassoDaAtivacao {
  id: 'ativar' | 'convidar' | 'aceite' | 'linhaDeBase' | 'trava'
  titulo: string
  quem: 'voce' | 'contador' | 'sistema'
  feito: boolean
  texto: string
  acao: { rotulo: string; aba: ChaveDaAba } | null
}

/**
 * The vinculos are Partial, so any of their fields may be absent. The time comes in as a number,
 * which lets the caller decide when expiry is evaluated again.
 */
export interface EstadoDaAtivacao {
  vinculos: readonly Partial<AcessoDoContador>[]
  agoraMs: number
  acesso: boolean
  trava: boolean
  linhaDeBaseEm: string | null
  linhaDeBaseEsperando: boolean
}

const ativar = ({ acesso }: EstadoDaAtivacao): PassoDaAtivacao => ({
  id: 'ativar',
  titulo: 'Ativar a Central',
  quem: 'voce',
  feito: acesso,
  texto: acesso
    ? 'Feito: a Central está ligada — o contador já pode entrar.'
    : 'Você confere a lista do que passa a ser do contador e digita ATIVAR. Nada trava ainda: os campos só travam depois da linha de base.',
  acao: acesso ? null : { rotulo: 'Ativar a Central', aba: 'configuracao' },
})

/**
 * Only the perfil "responsavel" counts; other contadores do not complete any step. With a single
 * pending invitation that has expired, ativo and convidado are undefined but houveConvite is true,
 * and that is how "expired" is told apart from "never invited".
 */
function responsaveis({ vinculos, agoraMs }: EstadoDaAtivacao) {
  const todos = vinculos.filter(({ perfil }) => perfil === 'responsavel')
  const convites = todos.filter(({ situacao }) => situacao === 'PENDENTE')
  return {
    ativo: todos.find(vinculo => vinculoValeEm(vinculo, agoraMs)),
    convidado: convites.find(convite => !conviteVenceu(convite, agoraMs)),
    houveConvite: convites.length > 0,
  }
}

function convidar(estado: EstadoDaAtivacao): PassoDaAtivacao {
  const { ativo, convidado, houveConvite } = responsaveis(estado)
  const passo = { id: 'convidar', titulo: 'Convidar o contador responsável', quem: 'voce' } as const
  const feito = (texto: string) => ({ ...passo, feito: true, texto, acao: null })
  const falta = (texto: string, rotulo: string): PassoDaAtivacao => ({
    ...passo,
    feito: false,
    texto,
    acao: { rotulo, aba: 'contadores' },
  })
  // The order matters: a contador already in force wins over a pending invitation, and a valid
  // invitation wins over an expired one. Sending the invitation is enough to finish this step;
  // accepting it belongs to the next.
  if (ativo) return feito(`Feito: ${nomeDoContador(ativo)} é o contador responsável.`)
  if (convidado) return feito(`Feito: convite enviado para ${nomeDoContador(convidado)}.`)
  return houveConvite
    ? falta(
        `O convite venceu sem ser aceito. Reenvie — o link novo vale ${DIAS_DO_CONVITE} dias.`,
        'Reenviar o convite',
      )
    : falta(
        'Informe o e-mail do contador, as empresas (CNPJ) que ele atende e o perfil. Ele recebe um link por e-mail.',
        'Convidar contador',
      )
}

/**
 * Done only when a responsible contador is in force. With a valid invitation it waits and offers
 * the way to the contadores tab; with none, or only expired ones, it points back to the previous
 * step and has no button.
 */
function aceite(estado: EstadoDaAtivacao): PassoDaAtivacao {
  const { ativo, convidado } = responsaveis(estado)
  const titulo = 'O contador aceita o convite e liga os dois fatores'
  const passo = { id: 'aceite', titulo, quem: 'contador', feito: !!ativo, acao: null } as const
  if (ativo) return { ...passo, texto: 'Feito: ele aceitou o termo e entra com a senha e o código do celular.' }
  if (!convidado) return { ...passo, texto: 'Depende do convite (passo anterior).' }
  return {
    ...passo,
    texto: `Esperando ${nomeDoContador(convidado)} abrir o link do e-mail, criar a senha e ligar o código do celular. Se ele não achou o e-mail, peça para olhar o spam — ou reenvie.`,
    acao: { rotulo: 'Ver o convite', aba: 'contadores' },
  }
}

/**
 * The step changes hands: it is with the contador until the batch is sent, and with the admin
 * while it awaits approval.
 */
function linhaDeBase({ linhaDeBaseEm, linhaDeBaseEsperando }: EstadoDaAtivacao): PassoDaAtivacao {
  const passo = {
    id: 'linhaDeBase',
    titulo: 'A linha de base: o contador confere o que já está no sistema e você aprova',
    quem: linhaDeBaseEsperando ? 'voce' : 'contador',
    feito: !!linhaDeBaseEm,
    acao: null,
  } as const
  const dia = diaBr(linhaDeBaseEm)
  // A published baseline wins over one still waiting, so a later batch does not reopen the step.
  // If diaBr gives an empty text, the sentence ends without the date.
  if (linhaDeBaseEm) return { ...passo, texto: `Feito: linha de base publicada${dia && ` em ${dia}`}.` }
  if (linhaDeBaseEsperando)
    return {
      ...passo,
      texto:
        'O contador mandou a linha de base: ela espera a SUA aprovação. Veja o que muda e aprove (ou recuse com o motivo).',
      acao: { rotulo: 'Ver e aprovar', aba: 'pedidos' },
    }
  return {
    ...passo,
    texto:
      'É a primeira publicação do contador, empresa por empresa: ele importa o que hoje está espalhado pelo sistema, confere e manda para você aprovar.',
  }
}

/**
 * Its action stays available before and after the lock, because it only opens the list of fields.
 */
const travar = ({ trava }: EstadoDaAtivacao): PassoDaAtivacao => ({
  id: 'trava',
  titulo: 'A trava dos campos liga',
  quem: 'sistema',
  feito: trava,
  texto: trava
    ? 'Feito: os campos fiscais estão com o contador. A equipe pede ajuste pelo botão “Solicitar ajuste ao contador” na própria tela.'
    : 'Liga sozinha depois da linha de base. A partir daí, quem muda um campo fiscal é o contador; a equipe vê o valor e pede ajuste.',
  acao: { rotulo: 'Ver o que trava', aba: 'campos' },
})

/**
 * The array order is both the order on screen and the order in which the next step is sought.
 */
export function passosDaAtivacao(estado: EstadoDaAtivacao) {
  const passos = [ativar, convidar, aceite, linhaDeBase, travar].map(passo => passo(estado))
  // With the Central on, a contador in force and no baseline, proximo is "linhaDeBase". If acesso
  // is false it is "ativar", even with later steps done. It is null once all five are done.
  return { passos, proximo: passos.find(({ feito }) => !feito)?.id ?? null }
}
