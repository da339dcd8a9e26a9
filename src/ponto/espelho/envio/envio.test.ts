/*
 * Exercises the sending flow from preview to follow-up: who may receive a timesheet, what is sent,
 * how replies are read, reminders and the remembered company choice. Envelopes are built by the
 * real draft code, so the tests also hold the draft and the follow-up to the same shape. PDF
 * rendering, the client's network methods and localStorage are replaced. Dates are fixed in each
 * case, with March 2026 as the month throughout.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { expect, test, vi } from 'vitest'
import { clienteDeAssinaturas } from '@/assinaturas/cliente'
import type { AssinanteDaEmpresa } from '@/assinaturas/envelope/pedido'
import type { Envelope, PedidoDeEnvelope, Signatario } from '@/assinaturas/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { semLotacao } from '@/escalas/jornada/semPosto'
import type { PessoaDoEspelho } from '../linhasDoEspelho'
import { acompanhamentoDosEspelhos, assinaturaDeCadaPessoa, grupoDaAssinatura } from './acompanhamento'
import { avisoDoEnvio, enviarEspelho } from './enviarEspelho'
import { guardarEscolhaDaEmpresa, lerEscolhaDaEmpresa } from './escolhaDaEmpresa'
import { lembrarPendentes } from './lembrarPendentes'
import { previaDoEnvio } from './previaDoEnvio'
import { rascunhoDoEspelho } from './rascunhoDoEspelho'

// Stands in for the PDF renderer. The blob holds the raw HTML, so a test can search its text, and
// each data-lugar mark becomes a place in order of appearance: the first gets x 0, the second 0.5.
vi.mock('@/data/pdf/pdfDoDocumento', () => ({
  pdfDoDocumentoComLugares: async (html: string) => ({
    blob: new Blob([html]),
    lugares: [...html.matchAll(/data-lugar="(\w+)"/g)].map(([, marca], coluna) => ({
      marca,
      pagina: 1,
      x: coluna / 2,
      y: 0,
      w: 0.5,
      h: 0.1,
    })),
  }),
}))

const ANA = { id: 'ana', nome: 'Ana', status: 'Ativo', email: 'Ana@x.com.br' } as Funcionario
/**
 * The blank cargo makes the document fall back to the sector, which the sending test looks for as
 * 'Setor DP'. Cases that need the other signing order override ordem.
 */
const EMPRESA: AssinanteDaEmpresa = {
  nome: 'Rui',
  email: 'rui@x.com.br',
  cargo: '',
  setorId: 's',
  setorNome: 'DP',
  usuarioId: 'u',
  ordem: 'empresa-primeiro',
}
const MARCO = { ano: 2026, mes: 3 }

/**
 * Makes an envelope as it would look after sending. respostas is keyed by role, 'assinar' for the
 * collaborator and 'aprovar' for the company, so a case can answer for one of them alone. resto is
 * spread last and overrides any default, such as the situation or deadline.
 */
function envelopeDe(
  resto: Partial<Envelope>,
  respostas: Partial<Record<Signatario['papel'], string>> = {},
  empresa?: AssinanteDaEmpresa,
): Envelope {
  // The cast assumes the draft has no problems; ANA and EMPRESA are filled in so that this holds.
  const { rascunho } = rascunhoDoEspelho({
    ...MARCO,
    ficha: ANA,
    empresa,
    caminho: '',
    arquivoId: '',
    idDaEmpresa: 'e',
  }) as { rascunho: PedidoDeEnvelope }
  const { documentos: _, ...pedido } = rascunho
  const signatarios = pedido.signatarios.map(quem => ({ ...quem, resposta: respostas[quem.papel] }) as Signatario)
  return { ...pedido, id: 'env', situacao: 'em_curso', prazoEm: '2026-04-20', signatarios, ...resto }
}

/**
 * The picture of Ana's records as they are now. Envelopes sent with a different one stand for
 * records that changed after sending.
 */
const RETRATO = 'aaaacccc'
const enviadoCom = (retrato: string, situacao: Envelope['situacao'], criadoEm = '2026-04-01T12:00:00Z') =>
  envelopeDe({
    situacao,
    criadoEm,
    origem: { tipo: 'espelho-ponto', competencia: '2026-03', funcionarioId: 'ana', retrato },
  })

// Each case gives a title, changes to Ana's record, changes to the request, the group she must
// land in and, when it matters, a fragment of the reason. The pairs about changed records show the
// rule: a concluded envelope lets a new one go out, while an unanswered one holds it back with a
// warning.
test.each<[string, Partial<Funcionario>, object, string, string?]>([
  ['quem recusou o anterior', {}, { envelopes: [envelopeDe({ situacao: 'recusado' })] }, 'vao'],
  ['quem já assinou', {}, { envelopes: [envelopeDe({ situacao: 'concluido' })] }, 'jaReceberam'],
  ['quem assinou antes de o ponto mudar', {}, { envelopes: [enviadoCom('aaaabbbb', 'concluido')] }, 'vao'],
  [
    'quem ainda não respondeu ao que mudou',
    {},
    { envelopes: [enviadoCom('aaaabbbb', 'em_curso')] },
    'jaReceberam',
    'O ponto mudou depois do envio',
  ],
  ['quem assinou o que o ponto diz', {}, { envelopes: [enviadoCom(RETRATO, 'concluido')] }, 'jaReceberam'],
  ['um prestador', { vinculo: 'Freelancer' }, {}, 'naoElegiveis', 'Prestador'],
  [
    'um empregado que também cobre um posto por diária',
    { vinculo: 'CLT - Prazo Indeterminado' },
    { escalas: [{ funcionarioId: 'ana', tipoJornada: 'Freelancer' }] },
    'vao',
  ],
  ['quem saiu antes', { desligamentoEm: '2026-02-28' }, {}, 'naoElegiveis', 'Desligado antes de 03/2026'],
  ['quem saiu no mês', { status: 'Desligado', desligamentoEm: '2026-03-05' }, {}, 'semComo', 'Desligado: o celular'],
  [
    'quem assina pela empresa',
    { email: ' RUI@x.com.br' },
    { empresa: EMPRESA },
    'semComo',
    'Rui é quem assina pela empresa',
  ],
  [
    'quem só teria o link copiado',
    {},
    { empresa: EMPRESA, capacidades: { canais: [{ canal: 'email', disponivel: true }], links: [] } },
    'semComo',
    'Sem e-mail nem WhatsApp',
  ],
  ['um prazo em branco', {}, { prazoDias: 0 }, 'semComo', 'O prazo vai de'],
  ['um ambiente sem canais', {}, { capacidades: { canais: [], links: [] } }, 'semComo', 'Sem e-mail nem celular'],
])('a prévia de %s', (_, ficha, pedido, grupo, motivo) => {
  // The case's request is spread last, so it can replace the empty lists or add a company, a
  // deadline or capabilities.
  const previa = previaDoEnvio({
    ...MARCO,
    hoje: '2026-04-01',
    escalas: [],
    envelopes: [],
    pessoas: [{ ficha: { ...ANA, ...ficha }, retrato: RETRATO }],
    ...pedido,
  })
  // Empty groups are dropped before comparing, so the check also proves that the person is in no
  // other group. Without an expected reason, {} accepts the entry whatever it holds.
  expect(Object.entries(previa).filter(([, pessoas]) => pessoas.length)).toMatchObject([
    [grupo, [motivo ? { motivo: expect.stringContaining(motivo) } : {}]],
  ])
})

test('o primeiro lugar do papel é do colaborador, ainda que a empresa assine antes; um repetido não é problema', async () => {
  // Only the upload and the creation are spied on; clienteDeAssinaturas.enviar itself runs, and
  // the calls it makes to them are inspected below.
  const subir = vi.spyOn(clienteDeAssinaturas, 'subirRascunho').mockResolvedValue()
  const criar = vi.spyOn(clienteDeAssinaturas, 'criarEnvelope')
  criar
    .mockResolvedValueOnce({ envelopeId: 'env', codigoVerificacao: '', links: [] })
    .mockRejectedValueOnce(new ErroDaNuvem('already-exists', 'Já existe.'))
  const pessoa = {
    ficha: ANA,
    params: { ...MARCO, funcionario: ANA, jornada: {}, marks: [], freq: { dias: [], diasComBatidaFaltando: [] } },
  } as unknown as PessoaDoEspelho
  const enviar = () => enviarEspelho(pessoa, 'org', 'uid', { empresa: EMPRESA })
  // The sends are awaited one after the other because the prepared answers are used up in order:
  // the first succeeds, the second is rejected as already existing.
  const desfechos = [await enviar(), await enviar()]
  expect(avisoDoEnvio(desfechos)).toEqual(['1 espelho(s) enviado(s), 1 já tinham sido enviados.', 'success'])
  // No prepared answer is left for this third send. Its failure isn't an 'already-exists', so it
  // counts as a problem and the toast turns to 'error'.
  expect(avisoDoEnvio([await enviar()])).toEqual(['0 espelho(s) enviado(s), 1 com problema.', 'error'])

  // Looks at the first send alone: the path given to the upload must be the one the draft names in
  // documentos.
  const [[caminho, pdf], [pedido]] = [subir.mock.calls[0]!, criar.mock.calls[0]!]
  const [rui, ana] = pedido.signatarios
  expect(await pdf.text()).toContain('Setor DP')
  // Signing order and place on paper are independent: Rui signs first with ordem 1, yet Ana, with
  // ordem 2, owns the place at x 0 and Rui the one at 0.5.
  expect(pedido).toMatchObject({
    titulo: 'Espelho de ponto 03/2026 — Ana',
    pasta: 'Espelhos/2026-03',
    ordem: 'sequencial',
    prazoDias: 15,
    documentos: [{ rascunhoCaminho: caminho, nome: 'espelho-2026-03.pdf' }],
    signatarios: [
      { nome: 'Rui', ordem: 1, canalDoLink: 'painel' },
      { email: 'ana@x.com.br', ordem: 2 },
    ],
    campos: [
      { x: 0, signatarioId: ana!.id },
      { x: 0.5, signatarioId: rui!.id },
    ],
  })
})

/**
 * The people map is empty, so the rows take the name from the signer and have no post, which is
 * why the per-post group is '—'.
 */
const acompanhar = (...envelopes: Envelope[]) =>
  acompanhamentoDosEspelhos(envelopes, '2026-03', new Map(), '2026-04-10')

// Columns are the expected label, the envelope, the total that must be 1 and whether a reminder is
// possible. The first three differ only in the company's turn: unsigned and first it blocks the
// collaborator, signed or second it doesn't.
test.each([
  ['Aguarda a empresa', envelopeDe({}, {}, EMPRESA), 'pendente', false],
  ['Pendente', envelopeDe({}, { aprovar: 'assinou' }, EMPRESA), 'pendente', true],
  ['Pendente', envelopeDe({}, {}, { ...EMPRESA, ordem: 'colaborador-primeiro' }), 'pendente', true],
  ['Prazo vencido', envelopeDe({ prazoEm: '2026-04-09' }), 'encerradosSemResposta', false],
  ['Não concordou', envelopeDe({}, { assinar: 'nao-concordo' }), 'naoConcordou', false],
])('o acompanhamento diz "%s"', (rotulo, envelope, total, lembravel) => {
  // The trashed envelope is added to every case and must leave no trace: one row, and enviados
  // equal to 1.
  const { linhas, totais, porPosto } = acompanhar(envelope, envelopeDe({ naLixeira: true }))
  expect(linhas.map(linha => [grupoDaAssinatura(linha).rotulo, linha.lembravel])).toEqual([[rotulo, lembravel]])
  expect([totais, ...porPosto]).toMatchObject([
    { enviados: 1, [total]: 1 },
    { id: '—', [total]: 1 },
  ])
})

// The resent envelope is passed first and the cancelled one last, so taking simply the last row
// would pick the wrong one. The standing row has to win by its situation.
test('na lista, o espelho reenviado vale mais que o cancelado', () => {
  const { linhas } = acompanhar(envelopeDe({ id: 'novo' }), envelopeDe({ situacao: 'cancelado' }))
  expect(assinaturaDeCadaPessoa(linhas).get('ana')?.envelopeId).toBe('novo')
})

// The same pair of pictures is read at different moments, so only the envelope's situation, its
// creation time and the current date change the result.
test('na lista vê-se que dias mudaram depois de a pessoa assinar; dos que o mês ainda ia ter, só quando acaba', () => {
  const ana = { ...semLotacao(), nome: 'Ana', retrato: RETRATO }
  const mudaram = (envelope: Envelope, agora: string) =>
    acompanhamentoDosEspelhos([envelope], '2026-03', new Map([['ana', ana]]), agora).linhas[0]?.mudaram
  expect(mudaram(enviadoCom('aaaabbbb', 'concluido'), '2026-04-10T12:00:00Z')).toEqual(['2026-03-02'])
  expect(mudaram(enviadoCom('aaaabbbb', 'cancelado'), '2026-04-10T12:00:00Z')).toEqual([])
  // Sent on 2 March, with the month still running. On 20 March no change is reported; on 1 April,
  // with the month over, 2 March shows up.
  const aMeio = enviadoCom('aaaabbbb', 'concluido', '2026-03-02T12:00:00Z')
  expect(mudaram(aMeio, '2026-03-20T12:00:00Z')).toEqual([])
  expect(mudaram(aMeio, '2026-04-01T12:00:00Z')).toEqual(['2026-03-02'])
})

// The three prepared answers cover the three outcomes in turn: a failure, nobody reminded (counted
// as too soon) and one reminded. The later two counts prove that the loop went on after the
// failure.
test('um lembrete que falha não segura os outros', async () => {
  vi.spyOn(clienteDeAssinaturas, 'agir')
    .mockRejectedValueOnce(new Error('Caiu.'))
    .mockResolvedValueOnce({ lembrados: 0 })
    .mockResolvedValueOnce({ lembrados: 1 })
  expect(await lembrarPendentes(Array(3).fill({ envelopeId: 'env', nome: 'Ana' }), () => {})).toEqual([
    '1 lembrete(s) enviados, 1 já tinham sido lembrados há pouco, 1 com problema.',
    'error',
  ])
})

test('quem assina pela empresa fica lembrado, mas o envio abre sem ela', () => {
  const guardados = new Map<string, string>()
  // The Map's methods are bound because they would lose their this when called through the stub
  // object.
  vi.stubGlobal('localStorage', { getItem: guardados.get.bind(guardados), setItem: guardados.set.bind(guardados) })
  guardarEscolhaDaEmpresa('org', {
    com: true,
    ordem: 'colaborador-primeiro',
    setorId: 's',
    usuarioId: 'u',
    cargo: 'x'.repeat(70),
  })
  // Of what was saved, com comes back false and the 70-character cargo is cut to 60; the rest
  // survives.
  expect(lerEscolhaDaEmpresa('org')).toEqual({
    com: false,
    ordem: 'colaborador-primeiro',
    setorId: 's',
    usuarioId: 'u',
    cargo: 'x'.repeat(60),
  })
  // Each organisation has its own key, so one with nothing saved gets the defaults.
  expect(lerEscolhaDaEmpresa('outra')).toMatchObject({ ordem: 'empresa-primeiro', usuarioId: '' })
})
