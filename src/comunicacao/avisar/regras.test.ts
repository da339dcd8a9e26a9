/*
 * Fixes the rules of system notices without a database or a mail server: how a failure text is
 * classified, how stored settings are cleaned, who sends, who receives and when a notice is off.
 * The settings cases pass raw data through `normalizarConfigDaComunicacao` first, so they test the
 * cleaning and the decision together. The last test checks the real catalogue instead of samples.
 */
import { describe, expect, test } from 'vitest'
import type { AvisoDoSistema } from '@/data/salas/aviso'
import { telaDoSistema } from '@/sessao/permissoes/registro'
import { catalogoDeAvisos } from './catalogoDeAvisos'
import { classificarFalhaDeEmail, ehLimiteDaConta } from './classificarFalhaDeEmail'
import {
  avisoDesligado,
  destinatariosDoAviso,
  normalizarConfigDaComunicacao,
  remetenteDoAviso,
} from './configDaComunicacao'
import { remetentePrincipal } from './tipos'

/**
 * The sample notice for the sender, recipient and switch tests. Its `destinos` name both
 * fallbacks: the list kept in `escalas` under `resumo.para`, and the administrators.
 */
const AVISO: AvisoDoSistema = {
  id: 'operacoes.relogio',
  nome: 'Relógio parado',
  descricao: '',
  destinatario: '',
  area: 'operacoes',
  canais: ['email'],
  destinos: { onde: 'Ajustes', lista: { doc: 'escalas', campo: 'resumo.para' }, administradores: true },
}

// Several rows guard against loose matching. '15350' contains 535 but is no login failure, and
// '5.2.252' begins like the full-mailbox code 5.2.2 yet speaks of the sender. The word 'exceeded'
// alone decides nothing: it appears in rows for the account's limit, a full mailbox and an
// oversized message.
test.each([
  ['535 5.7.8 Authentication failed', 'autenticacao'],
  ['Invalid login: 535-5.7.8 Username and Password not accepted', 'autenticacao'],
  ['4.7.0 Temporary system problem', 'limite'],
  ['550 5.7.1 Message rejected as spam', 'outro'],
  ['550-5.1.1 The email account does not exist', 'destinatario'],
  ['5.1.7 Bad sender address', 'remetente'],
  ['552 5.2.2 Mailbox full', 'destinatario'],
  ['421 service not available', 'conexao'],
  ['452 too many recipients', 'limite'],
  ['550 no such user here', 'destinatario'],
  ['getaddrinfo ENOTFOUND smtp.exemplo.com', 'conexao'],
  ['o servidor de e-mail não respondeu', 'conexao'],
  ['não configurado', 'naoConfigurado'],
  ['O cofre não abriu: a credencial guardada não abre', 'cofre'],
  ['Endereço não permitido: "10.0.0.1" é um endereço interno', 'endereco'],
  ['o envio de e-mail está desligado na Central de Comunicação', 'bloqueado'],
  ['id 15350 recusado', 'outro'],
  ['550-5.4.5 Daily user sending limit exceeded', 'limite'],
  ['550 Domain alfa.example has exceeded the max emails per hour (500/500) allowed', 'limite'],
  ['552 Quota exceeded (mailbox for user is full)', 'destinatario'],
  ['552 Message size limit exceeded', 'outro'],
  ['554 5.2.252 SendAsDenied; ana@alfa.example not allowed to send as financeiro@alfa.example', 'remetente'],
  ['553 5.7.1 <a@b.example>: Sender address rejected: not owned by user ana', 'remetente'],
])('a falha "%s" é de %s', (erro, tipo) => expect(classificarFalhaDeEmail(erro).tipo).toBe(tipo))

// True only when the sending account itself has run out. A bare 'Quota exceeded' stays false, as
// does a mailbox quota, while 'Daily message quota exceeded' is true. In the same way
// 'out_ratelimit' counts although the text also says the sender was rejected, and greylisting does
// not, though it too is temporary.
test.each([
  ['Mail command failed: 550-5.4.5 Daily user sending limit exceeded.', true],
  ['554 5.2.0 STOREDRV.Submission.Exception:SubmissionQuotaExceededException', true],
  ['454 Throttling failure: Daily message quota exceeded.', true],
  ['451 4.7.1 <a@b.example>: Sender address rejected: out_ratelimit', true],
  ["Can't send mail - all recipients were rejected: 554 5.3.0 <x@y.example>... rejected", false],
  ['552 5.2.0 Quota exceeded', false],
  ['550 5.2.0 Mailbox quota exceeded', false],
  ['451 4.7.1 Greylisting in action, please come back later', false],
])('"%s" diz que a conta que manda não leva mais cartas por agora: %s', (erro, daConta) =>
  expect(ehLimiteDaConta(erro)).toBe(daConta),
)

test('a falha sem texto se explica', () => {
  expect(classificarFalhaDeEmail('')).toEqual({
    tipo: 'outro',
    texto: 'Falhou sem explicação do servidor.',
    daConexao: false,
  })
})

test('do que está guardado, só se lê o que presta; o ajuste de um id antigo vale no atual', () => {
  // The arguments are the general settings, the part with the recipients, and the map from old
  // notice ids to current ones.
  const cfg = normalizarConfigDaComunicacao(
    {
      remetentes: [
        { id: 'a', email: ' op@alfa.example ', responderPara: 'torto' },
        { id: remetentePrincipal, email: 'x@alfa.example' },
        { id: 'b', email: 'sem arroba' },
        null,
      ],
      areas: { operacoes: 'a', eventos: '' },
      avisos: { velho: { ligado: false, remetenteId: 'a' }, atual: { ligado: true }, outro: { ligado: 'sim' } },
      saude: { a: { situacao: 'erro', motivo: 'senha', em: '2026-01-01' }, b: { situacao: 'talvez' } },
    },
    { avisos: { atual: { papeis: ['RH'], emails: ['ana@alfa.example', 'ana@alfa.example', 'torto'] } } },
    { velho: 'atual' },
  )
  // Of the four senders only 'a' stays, trimmed and without its bad reply address; the entry that
  // uses the id of the main account is dropped. `atual` takes `remetenteId` from `velho` but keeps
  // its own `ligado: true` over the old false. A value of the wrong type, such as 'sim', is
  // dropped without losing the entry around it.
  expect(cfg).toEqual({
    remetentes: [{ id: 'a', nome: '', email: 'op@alfa.example' }],
    areas: { operacoes: 'a' },
    avisos: {
      velho: { ligado: false, remetenteId: 'a' },
      atual: { ligado: true, remetenteId: 'a', destinatarios: { papeis: ['RH'], emails: ['ana@alfa.example'] } },
      outro: {},
    },
    saude: { a: { situacao: 'erro', motivo: 'senha', em: '2026-01-01' } },
  })
  // Input of the wrong shape still gives all four parts, empty, so callers need no checks.
  expect(normalizarConfigDaComunicacao('lixo', [])).toEqual({ remetentes: [], areas: {}, avisos: {}, saude: {} })
})

// The order is the notice's own sender, then the area's, then the main account; an id that no
// longer exists is passed over. `origem` tells which step decided, so the main account can come
// from 'aviso' when it was chosen and from 'principal' when nothing else was left.
test.each([
  ['o próprio', { remetenteId: 'b' }, { operacoes: 'a' }, 'b', 'aviso'],
  ['a conta principal, escolhida', { remetenteId: remetentePrincipal }, { operacoes: 'a' }, 'principal', 'aviso'],
  ['o da área, se o próprio já não existe', { remetenteId: 'x' }, { operacoes: 'a' }, 'a', 'area'],
  ['a conta principal, se nenhum existe', { remetenteId: 'x' }, { operacoes: 'y' }, 'principal', 'principal'],
])('o remetente é %s', (_, aviso, areas, remetenteId, origem) => {
  const remetentes = ['a', 'b'].map(id => ({ id, email: `${id}@alfa.example` }))
  const cfg = normalizarConfigDaComunicacao({ remetentes, areas, avisos: { [AVISO.id]: aviso } }, null)
  expect(remetenteDoAviso(cfg, AVISO)).toMatchObject({ remetenteId, origem })
})

describe('quem da empresa recebe', () => {
  // One user for each case: an active administrator, an inactive RH and an active Financeiro whose
  // address is internal. Only the first can receive.
  const usuarios = [
    { email: 'admin@alfa.example', role: 'Admin', ativo: true },
    { email: 'rh@alfa.example', role: 'RH', ativo: false },
    { email: 'joao@alfa.acesso.interno', role: 'Financeiro', ativo: true },
  ] as const
  // The stored list is one text split at the semicolon; 'torto' is no address and falls out.
  const docs = { escalas: { resumo: { para: 'central@alfa.example; torto' } } }
  const comPapel = (papel: string) => ({ avisos: { [AVISO.id]: { papeis: [papel], emails: [] } } })

  // `legado` undefined and `legado` empty differ. Undefined falls back to the stored list and then
  // to the administrators; an empty list means the sender has nobody, and the administrators are
  // not used in its place.
  test.each([
    ['os escolhidos na central', comPapel('Admin'), docs, undefined, ['admin@alfa.example'], 'central'],
    ['a lista de sempre, se os escolhidos saíram', comPapel('RH'), docs, undefined, ['central@alfa.example'], 'antiga'],
    ['nunca um endereço interno', comPapel('Financeiro'), docs, undefined, ['central@alfa.example'], 'antiga'],
    ['a lista de quem manda', null, docs, ['dono@alfa.example'], ['dono@alfa.example'], 'antiga'],
    ['os administradores, sem lista nenhuma', null, {}, undefined, ['admin@alfa.example'], 'antiga'],
    ['ninguém, se quem manda não tem a quem', null, {}, [], [], 'nenhuma'],
  ])('%s', (_, privado, docs, legado, emails, origem) => {
    const cfg = normalizarConfigDaComunicacao(null, privado)
    expect(destinatariosDoAviso({ cfg, aviso: AVISO, docs, usuarios, legado })).toMatchObject({ emails, origem })
  })
})

test('o aviso se desliga na central, no interruptor dele ou com todo o e-mail; o obrigatório, nunca', () => {
  const aviso = { ...AVISO, interruptor: { doc: 'alertas', campo: 'relogio.ativo' } }
  const ligados = normalizarConfigDaComunicacao(null, null)
  const desligados = normalizarConfigDaComunicacao({ avisos: { [AVISO.id]: { ligado: false } } }, null)
  const semEmail = { email: { envioDesligado: true } }
  // Null means the notice may go out. The `alertas` document is absent here, and a missing switch
  // counts as on.
  expect(avisoDesligado(aviso, ligados, {})).toBeNull()
  expect(avisoDesligado(aviso, desligados, {})).toContain('desligado')
  expect(avisoDesligado(aviso, ligados, { alertas: { relogio: { ativo: false } } })).toContain('desligado')
  expect(avisoDesligado(aviso, ligados, semEmail)).toContain('desligado')
  // `obrigatorio` wins over both the notice's own setting and the general e-mail switch.
  expect(avisoDesligado({ ...aviso, obrigatorio: true }, desligados, semEmail)).toBeNull()
})

test('cada aviso das salas tem um id só seu e leva a uma tela que existe', () => {
  const ids = catalogoDeAvisos.map(({ id }) => id)
  // Without this an empty catalogue would pass the two checks that follow.
  expect(ids.length).toBeGreaterThan(0)
  expect(new Set(ids).size).toBe(ids.length)
  // Gathers the lost links themselves, so that a failure shows which ones they are. Notices
  // without `detalhes` are skipped.
  const perdidas = catalogoDeAvisos.flatMap(({ detalhes }) =>
    detalhes && !telaDoSistema(detalhes.tela) ? [detalhes] : [],
  )
  expect(perdidas).toEqual([])
})
