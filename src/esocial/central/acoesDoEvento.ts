/*
 * Decides which actions an event offers and, for the blocked ones, the sentence that explains why.
 * The event's situation picks a function in POR_SITUACAO, which builds actions through oferecer;
 * accepted events also consult the catalogue. The user's right to act is applied last, over the
 * finished list.
 */
import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import { estaMarcado, POR_QUE_O_DESLIGAMENTO_NAO_SE_RETIFICA } from '@/cadastro/esocial/situacoes'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import type { EventoEsocial } from '../tipos'

const ROTULOS = {
  aprovar: 'Aprovar',
  descartar: 'Descartar',
  tentarAgora: 'Tentar agora',
  consultar: 'Perguntar agora',
  reenviar: 'Reenviar',
  retificar: 'Retificar',
  excluir: 'Excluir (S-3000)',
}

export interface AcaoDoEvento {
  acao: keyof typeof ROTULOS
  rotulo: string
  pode: boolean
  porque: string
  exigeMotivo: boolean
  perigosa: boolean
}

const SEM_DIREITO_DE_AGIR = 'Só Admin e RH, com direito de editar, agem no eSocial.'

/**
 * An action is open exactly when porque is empty, so the reason and the permission cannot
 * disagree.
 */
const oferecer = (acao: AcaoDoEvento['acao'], porque = ''): AcaoDoEvento => ({
  acao,
  rotulo: ROTULOS[acao],
  pode: !porque,
  porque,
  exigeMotivo: acao === 'descartar' || acao === 'excluir',
  perigosa: acao === 'excluir',
})

function acoesDoAceito(codigo: string): AcaoDoEvento[] {
  const linha = doCatalogo(codigo)
  // A code the catalogue does not know gets no actions at all.
  if (!linha) return []
  const semRetificacao =
    linha.grupo === 1
      ? 'Tabela não se retifica: altere a linha na aba Cadastro, que vira uma alteração com vigência.'
      : 'O governo não aceita retificação deste evento.'
  const porque = linha.retificavel ? '' : semRetificacao
  // S-2299 is tested first, so its own reason blocks the rectification whatever the catalogue says
  // of it.
  return [
    oferecer('retificar', codigo === 'S-2299' ? POR_QUE_O_DESLIGAMENTO_NAO_SE_RETIFICA : porque),
    oferecer('excluir', linha.excluivelPorS3000 ? '' : 'O governo não deixa excluir este evento por S-3000.'),
  ]
}

/** O desligamento marcado para daqui a semanas espera na fila pelo primeiro dia em que o governo o recebe. */
const quandoSai = (evento: EventoEsocial) =>
  estaMarcado(evento)
    ? `O governo só o recebe a partir de ${diaBr(diaNoFuso(evento.proximaTentativaEm))}: ele sai sozinho nesse dia.`
    : 'Ainda não houve falha: ele sai no próximo lote.'

/**
 * Situations without an entry here end up with an empty list.
 */
const POR_SITUACAO: Partial<Record<EventoEsocial['situacao'], (evento: EventoEsocial) => AcaoDoEvento[]>> = {
  rascunho: () => [oferecer('aprovar'), oferecer('descartar')],
  aguardando_dependencia: () => [oferecer('descartar')],
  // With no attempts yet, trying now is blocked and quandoSai tells when the event leaves. Only an
  // event scheduled for later can be discarded from the queue.
  na_fila: evento => [
    oferecer('tentarAgora', evento.tentativas ? '' : quandoSai(evento)),
    ...(estaMarcado(evento) ? [oferecer('descartar')] : []),
  ],
  enviado: ({ loteId }) => [oferecer('consultar', loteId ? '' : 'O lote ainda não tem protocolo.')],
  rejeitado: () => [oferecer('reenviar'), oferecer('descartar')],
  aceito: ({ codigo }) => acoesDoAceito(codigo),
}

/** `podeAgir` é o de `cuidaDoEsocial`: conta também o papel extra. */
export function acoesDoEvento(evento: EventoEsocial, podeAgir: boolean): AcaoDoEvento[] {
  const acoes = POR_SITUACAO[evento.situacao]?.(evento) ?? []
  if (podeAgir) return acoes
  // Blocked actions keep their own reason; just the open ones are rebuilt as blocked for lack of
  // rights.
  return acoes.map(acao => (acao.pode ? oferecer(acao.acao, SEM_DIREITO_DE_AGIR) : acao))
}
