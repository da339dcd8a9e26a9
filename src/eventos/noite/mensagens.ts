/*
 * Builds the links and the Portuguese texts that are sent to the team and to the companies about
 * an event. The link builders put the ids and the token into a path and pass it through
 * enderecoNoSite; the two messages about the term call them directly, while the invitation
 * receives its url ready made. Everything here only returns text, and sending it is left to the
 * caller.
 */
import { diaBr } from '@/data/calendario/textos'
import { primeiroNome } from '@/data/texto/basico'
import { enderecoNoSite } from '@/data/texto/site'
import { preencherTexto } from '../textos/preencherTexto'
import type { ModoDeConvite } from '../tipos'

export const caminhoDoConvite = (orgId: string, eventoId: string, conviteToken: string): string =>
  `/confirmar/${orgId}/${eventoId}/${conviteToken}`
/**
 * Borrows its parameters from caminhoDoConvite, so a change to the path's arguments reaches this
 * function's callers through the type check.
 */
export const linkDoConvite = (...convite: Parameters<typeof caminhoDoConvite>): string =>
  enderecoNoSite(caminhoDoConvite(...convite))
export const linkDoTermo = (orgId: string, eventoId: string, token: string): string =>
  enderecoNoSite(`/termo/${orgId}/${eventoId}/${token}`)
const linkDoTermoDaEmpresa = (orgId: string, eventoId: string, token: string): string =>
  enderecoNoSite(`/termo-empresa/${orgId}/${eventoId}/${token}`)

const nomeNaMensagem = (localNome: string, nomeEvento?: string) =>
  nomeEvento ? `${localNome} (${nomeEvento})` : localNome

interface HorariosDaMensagem {
  data: string
  horaChegada?: string
  horaInicio?: string
  horaFim?: string
}

/**
 * The names between braces must match the keys passed in textoDoConvite. horario sits against data
 * with no space, so its value brings its own comma.
 */
const TEXTO_DO_CONVITE = `*{{empresa}}* — {{chamada}}
📍 {{local}}
{{endereco}}
📅 {{data}}{{horario}}
{{apresentacao}}

{{descricao}}

👉 {{pedido}}
{{url}}`

/** O convite que se cola no grupo, com o link em que cada um responde. */
export function textoDoConvite({
  empresa,
  localNome,
  nomeEvento,
  descricao,
  data,
  horaInicio,
  horaFim,
  horaChegada,
  endereco,
  url,
  modo,
}: HorariosDaMensagem & {
  empresa: string
  localNome: string
  nomeEvento?: string
  descricao?: string
  endereco?: string
  url: string
  modo: ModoDeConvite
}): string {
  const soDisponibilidade = modo === 'disponibilidade'
  // An end time without a start time is not shown. With 20:00 and 02:00 the line ends in ", das
  // 20:00 às 02:00"; with only the start it ends in ", das 20:00".
  return preencherTexto(TEXTO_DO_CONVITE, {
    empresa,
    chamada: soDisponibilidade ? 'quem pode trabalhar?' : 'convite de trabalho',
    local: nomeNaMensagem(localNome, nomeEvento),
    endereco,
    data: diaBr(data),
    horario: horaInicio ? `, das ${horaInicio}${horaFim ? ` às ${horaFim}` : ''}` : '',
    apresentacao: horaChegada && `⏰ Apresentação às ${horaChegada}`,
    descricao,
    pedido: soDisponibilidade ? 'Diga aqui se você pode:' : 'Confirme a sua presença aqui:',
    url,
  })
}

/** A lista da equipe que se cola no grupo. */
export function textoDaEquipe({
  empresa,
  localNome,
  nomeEvento,
  data,
  horaChegada,
  horaInicio,
  pessoas,
  vagas,
}: HorariosDaMensagem & {
  empresa: string
  localNome: string
  nomeEvento?: string
  pessoas: readonly { nome: string; funcao?: string }[]
  vagas?: number
}): string {
  const apresentacao = horaChegada || horaInicio
  // With 5 places and 3 people the list ends in "Faltam 2 pessoas."; with 4 people it is "Falta 1
  // pessoa.". A team above its number, or no vagas given, counts as 0 and adds neither the
  // sentence nor the blank line before it.
  const abertas = Math.max(0, (vagas ?? 0) - pessoas.length)
  return [
    `*${empresa}* — equipe de ${nomeNaMensagem(localNome, nomeEvento)}`,
    `📅 ${diaBr(data)}${apresentacao ? `, apresentação às ${apresentacao}` : ''}`,
    '',
    ...pessoas.map((p, i) => `${i + 1}. ${p.nome}${p.funcao ? ` — ${p.funcao}` : ''}`),
    ...(abertas ? ['', `${abertas === 1 ? 'Falta 1 pessoa' : `Faltam ${abertas} pessoas`}.`] : []),
  ].join('\n')
}

/** Sem esta resposta, quem se ofereceu guarda a noite à espera de um chamado que não vem. */
export const mensagemDeQuemFicouDeFora = ({
  empresa,
  nome,
  localNome,
  nomeEvento,
  data,
}: {
  empresa: string
  nome: string
  localNome: string
  nomeEvento?: string
  data: string
}): string =>
  `Olá, ${primeiroNome(nome)}! Obrigado por se oferecer para ${nomeNaMensagem(localNome, nomeEvento)}, no dia ${diaBr(data)}. Desta vez a equipe se completou sem o seu nome: esse dia fica livre para você. Contamos com você nas próximas.
${empresa}`

export const mensagemDoLinkDoTermo = ({
  localNome,
  data,
  orgId,
  eventoId,
  token,
}: {
  localNome: string
  data: string
  orgId: string
  eventoId: string
  token: string
}): string =>
  `Olá! Segue o termo de execução do serviço em ${localNome}, no dia ${diaBr(data)}. Confira a equipe e assine pelo celular:\n${linkDoTermo(orgId, eventoId, token)}`

export const mensagemDoLinkDaEmpresa = ({
  empresa,
  localNome,
  data,
  orgId,
  eventoId,
  token,
  validadeTexto,
}: {
  empresa: string
  localNome: string
  data: string
  orgId: string
  eventoId: string
  token: string
  /**
   * Arrives already written for reading and goes into the sentence as it is.
   */
  validadeTexto: string
}): string =>
  `Assinatura pela ${empresa}: termo do serviço em ${localNome}, no dia ${diaBr(data)}. O link serve uma vez e vale até ${validadeTexto}:\n${linkDoTermoDaEmpresa(orgId, eventoId, token)}`
