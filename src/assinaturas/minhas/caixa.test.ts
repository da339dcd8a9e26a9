/*
 * Fixes the rules of the inbox with small tables of input and expected result: what is kept,
 * discarded and sorted, how deadlines and progress read, which links may be opened and how
 * failures are classed. The functions take the instant, the page origin and the network state as
 * arguments, so no clock or browser has to be faked.
 */
import { expect, test } from 'vitest'
import {
  andamentoDoRespondido,
  linkDeAssinaturaSeguro,
  linkParaConferir,
  normalizarMinhasAssinaturas,
  reacaoAoErroDaLista,
  textoDoPrazo,
} from './caixa'

test('o que o servidor manda pela metade conta-se e não se mostra, e o resto vem por prazo', () => {
  const link = 'https://x.com.br/assinatura/alfa/e'
  const caixa = normalizarMinhasAssinaturas({
    pendentes: [
      { envelopeId: 'sem-prazo', titulo: '  Termo \n de   EPI ', link },
      { envelopeId: 'depois', prazoEm: '2026-12-20T02:59:59.999Z', modo: 'contrato', link },
      { envelopeId: 'antes', prazoEm: '2026-12-10T02:59:59.999Z', modo: 'espelho', link },
      { envelopeId: 'sem-link', titulo: 'X' },
      null,
    ],
    respondidos: [
      { envelopeId: 'a', resposta: 'assinou', respondeuEm: '2026-01-01T00:00:00.000Z' },
      { envelopeId: 'b', resposta: 'ciente', respondeuEm: '2026-02-01T00:00:00.000Z' },
      { envelopeId: 'c', resposta: 'talvez' },
    ],
  })
  // The unknown mode "contrato" falls back to "assinatura", and the item with no deadline goes
  // last although it came first.
  expect(caixa.pendentes.map(({ envelopeId, modo }) => [envelopeId, modo])).toEqual([
    ['antes', 'espelho'],
    ['depois', 'assinatura'],
    ['sem-prazo', 'assinatura'],
  ])
  expect(caixa.pendentes[2]!.titulo).toBe('Termo de EPI')
  expect(caixa.respondidos.map(({ envelopeId }) => envelopeId)).toEqual(['b', 'a'])
  // The three are "sem-link", the null and the answer "talvez". Pending and answered items share
  // one count.
  expect(caixa.descartados).toBe(3)
  expect(normalizarMinhasAssinaturas('nada')).toEqual({ pendentes: [], respondidos: [], descartados: 0 })
})

test.each([
  ['em_curso', false, 'aguardando as outras pessoas'],
  ['selando', true, 'concluído'],
  ['cancelado', true, 'cancelado'],
  ['recusado', true, 'recusado'],
  ['expirado', true, 'expirado'],
  // De um servidor que ainda não a diz.
  [undefined, true, 'concluído'],
])('o que já se respondeu e está "%s"', (situacao, concluido, texto) => {
  const respondidos = [{ envelopeId: 'a', resposta: 'assinou', concluido, situacao }]
  const [documento] = normalizarMinhasAssinaturas({ respondidos }).respondidos
  // "feito" is true just for "concluído": a cancelled document is not done even when "concluido"
  // came true.
  expect(andamentoDoRespondido(documento!)).toEqual({ texto, feito: texto === 'concluído' })
})

test.each([
  ['2026-12-10T14:59:00.000Z', 'Venceu em 10/12/2026', 'vencido'],
  // À 1h de Greenwich, aqui ainda é a véspera.
  ['2026-12-11T01:00:00.000Z', 'Vence hoje', 'urgente'],
  ['2026-12-12T02:59:59.999Z', 'Vence amanhã', 'urgente'],
  ['2026-12-14T02:59:59.999Z', 'Vence em 3 dias (13/12)', 'urgente'],
  ['2026-12-15T02:59:59.999Z', 'Vence em 4 dias (14/12)', 'normal'],
])('o prazo %s lê-se "%s"', (prazo, texto, tom) => {
  // Now is noon on 10/12 at UTC-3. A deadline of 02:59:59.999Z on the 14th is the last instant of
  // the 13th there, hence 3 days.
  expect(textoDoPrazo(prazo, '2026-12-10T15:00:00.000Z')).toEqual({ texto, tom })
})

test.each([
  ['https://x.com.br/assinatura/alfa/tok', true],
  ['https://x.com.br/assinatura/alfa/tok/', true],
  // Na rede da empresa, sem certificado, o endereço é o desta própria página.
  ['http://atalaia:8080/assinatura/alfa/tok', true],
  ['http://x.com.br/assinatura/alfa/tok', false],
  ['https://eu@x.com.br/assinatura/alfa/tok', false],
  ['https://x.com.br/assinatura/alfa/tok/mais', false],
  ['https://x.com.br/outra/alfa/tok', false],
  ['javascript:alert(1)//assinatura/a/b', false],
  ['/assinatura/alfa/tok', false],
])('o link %s serve para assinar: %s', (link, serve) => {
  // The origin is passed in, so the "http:" address of the same host passes while the "http:" one
  // of another host fails.
  expect(!!linkDeAssinaturaSeguro(link, 'http://atalaia:8080')).toBe(serve)
})

test.each([
  [{ code: 'internal' }, false, 'sem-rede'],
  [{ code: 'functions/not-found', message: 'Não há' }, true, 'ainda-nao'],
  [{ code: 'unavailable', message: 'unavailable' }, true, 'ainda-nao'],
  [{ code: 'unauthenticated', message: 'Entre de novo.' }, true, 'login'],
  [{ code: 'resource-exhausted', message: 'Espere um minuto.' }, true, 'mensagem'],
])('a falha %j, com rede %s, é "%s"', (erro, online, tipo) => {
  // The first case has an error code as well, but being offline is decided before the code is
  // read.
  expect(reacaoAoErroDaLista(erro, online).tipo).toBe(tipo)
})

test('só um código de verdade leva à página de conferir', () => {
  expect(linkParaConferir('2345 6789abcdefgh')).toBe('/v/2345-6789-ABCD-EFGH')
  expect(linkParaConferir('123')).toBeNull()
})
