/*
 * Checks the wording of the EPI record, the HTML of the printed papers and the choice of people
 * listed. Most cases start from one shared delivery, ENTREGA, passed through the real fichaDeEpi
 * or montarPosse, so they also exercise the path from stored document to paper. The assertions
 * look for fragments of text or markup, which means a change of wording in the builders has to be
 * matched here.
 */
import { expect, test } from 'vitest'
import { fichasDeEpiPorPessoa } from '../dados/quemTemOQue'
import { fichaDeEpi } from '../saldos/fichaDeEpi'
import { montarPosse } from '../saldos/posseGuardada'
import type { DocumentoDoAlmoxarifado } from '../tiposDoMaterial'
import { papelDaDevolucao, papelDaFichaDeEpi } from './papeisDeEpi'
import { pessoasDoEpi } from './pessoasDoEpi'
import { textoDaFichaDeEpi } from './textoDaFicha'

/**
 * Turns a one-word proof into the three fields that tell how a delivery was proved. "alheia" is
 * signed, but not by the recipient; an empty string has neither signature nor face confirmation.
 */
const linha = (prova: string) => ({
  temAssinatura: /própria|alheia/.test(prova),
  assinadoPeloDestinatario: prova === 'própria',
  rostoEm: prova === 'rosto' ? '2026-03-10T10:00:00.000-03:00' : null,
})

// Each case lists one proof per delivery and a fragment the text must contain. For two empty
// proofs and one "própria", the counts are 1 signed and 2 unsigned, so the cases also pin singular
// against plural ("para ela", "para elas").
test.each([
  [
    ['própria', 'própria'],
    'Cada linha corresponde a um comprovante de entrega registrado no sistema e assinado pelo próprio colaborador no ato',
  ],
  [['própria', 'rosto'], '1 entrega foi confirmada pelo reconhecimento facial'],
  [['própria', 'rosto'], 'registrado no sistema e assinado no ato do recebimento;'],
  [['própria', 'alheia'], 'registrado no sistema e assinado no ato do recebimento;'],
  [
    ['', '', 'própria'],
    'no sistema. 1 entrega foi assinada no ato do recebimento (a imagem impressa é a assinatura colhida); 2 entregas estão sem assinatura eletrônica — para elas,',
  ],
  [[''], 'no sistema. 1 entrega está sem assinatura eletrônica — para ela,'],
  [['rosto'], 'de cada uma. Cada linha corresponde a um comprovante de entrega registrado no sistema. O número do CA'],
  [[], 'Nenhuma entrega registrada até a data de emissão.'],
])('uma ficha com %j diz como se provou', (provas, trecho) => {
  expect(textoDaFichaDeEpi(provas.map(linha))).toContain(trecho)
})

const DESENHO = 'data:image/png;base64,Zm90bw=='
const HOJE = '2026-04-30'
const marca = { empresa: 'Vigia' }
/**
 * Delivered on 2025-03-10 with a useful life of 180 days, so the exchange falls on 2025-09-06,
 * already past on HOJE. The angle brackets in the item name are there for the escaping check.
 */
const ENTREGA: DocumentoDoAlmoxarifado = {
  id: 'd1',
  numero: 'MAT-1',
  tipo: 'saida',
  quando: '2025-03-10T10:00:00.000-03:00',
  localId: 'central',
  chaveIdempotencia: 'd1',
  destino: { tipo: 'pessoa', funcionarioId: 'ana' },
  assinatura: { nome: 'Ana', documento: null, doDestinatario: true },
  linhas: [
    {
      itemId: 'bota',
      nome: 'Bota <41>',
      categoria: 'epi',
      tamanho: '41',
      quantidade: 2,
      unidade: 'par',
      ca: '12345',
      caValidade: '2027-01-31',
      vidaUtilDias: 180,
    },
  ],
}

test('a ficha impressa traz o CA da entrega, a assinatura colhida e a troca que venceu', () => {
  const html = papelDaFichaDeEpi(
    {
      pessoa: { nome: 'Ana', cpf: '111' },
      linhas: fichaDeEpi([ENTREGA], 'ana', HOJE),
      incluiUniformes: false,
      marca,
      hoje: HOJE,
      emitidoPor: 'Bia',
    },
    new Map([['d1', DESENHO]]),
  )
  // "12345<div" requires the CA to be followed directly by its supporting block, and the escaped
  // "&lt;41&gt;" proves the item name did not enter the page as markup.
  for (const parte of [
    'Bota &lt;41&gt;',
    '12345<div',
    'validade 31/01/2027',
    `src="${DESENHO}"`,
    '06/09/2025 (vencida)',
    'Emitida por Bia.',
    'A4 landscape',
  ])
    expect(html).toContain(parte)
})

test.each([
  ['', true],
  ['rosto', false],
  ['própria', false],
])('na ficha impressa, a entrega com a prova "%s" tem onde assinar: %s', (prova, temOnde) => {
  // The proof fields are spread last so they override what fichaDeEpi derived from the signed
  // ENTREGA. The drawing is supplied in all three cases, so the unsigned ones also show that a
  // drawing alone does not count as a signature.
  const linhas = fichaDeEpi([ENTREGA], 'ana', HOJE).map(entrega => ({ ...entrega, ...linha(prova) }))
  const html = papelDaFichaDeEpi(
    { pessoa: { nome: 'Ana' }, linhas, incluiUniformes: false, marca, hoje: HOJE, emitidoPor: '' },
    new Map([['d1', DESENHO]]),
  )
  // Looks for the empty signing line followed at once by its small caption; finding the caption
  // elsewhere would not be enough.
  expect(/<span class="rubrica por-assinar"><\/span><div[^>]*>sem assinatura eletrônica/.test(html)).toBe(temOnde)
})

test('de quem saiu e devolveu tudo, a ficha ainda se acha pela busca', () => {
  const pessoa = (id: string, desligado = true) => ({
    id,
    nome: id,
    desligado,
    freelancer: false,
    matricula: null,
    cargo: null,
    empresaId: null,
    postoId: null,
    postoNome: null,
    clienteNome: null,
  })
  // The assertion with ! holds the test to montarPosse returning a balance for this delivery.
  const guardada = montarPosse([ENTREGA], { tipo: 'pessoa', id: 'ana' }, HOJE)!
  // The empty posse list stands for everything having been returned. Only "ana" has a ficha, so
  // "bia", who left without one, is dropped, while "caio" stays because he has not left.
  const achadas = pessoasDoEpi({
    pessoas: [pessoa('ana'), pessoa('bia'), pessoa('caio', false)],
    quadro: new Map(),
    fichas: fichasDeEpiPorPessoa([guardada], HOJE, false),
    posse: [],
    itensPorId: new Map(),
    hoje: HOJE,
  })
  expect(achadas.map(({ id, soPelaBusca }) => [id, soPelaBusca])).toEqual([
    ['ana', true],
    ['caio', false],
  ])
})

test('o termo do diarista leva só o que se lhe cedeu, sem dizer que é uniforme', () => {
  // Builds a balance of one unit still held, varying only the name and the nature, which are what
  // the paper filters and prints.
  const posse = (itemNome: string, natureza: 'consumo' | 'emprestimo' | 'pessoal') => ({
    chave: itemNome,
    destinoTipo: 'pessoa' as const,
    destinoId: 'ze',
    destinoNome: 'Zé',
    itemId: itemNome,
    itemNome,
    tamanho: null,
    natureza,
    entregue: 1,
    devolvido: 0,
    perdido: 0,
    comEle: 1,
    devolverAte: null,
    atrasado: false,
    ultimaEntrega: HOJE,
    categoria: 'outros' as const,
    unidade: 'un',
    postoId: '',
    postoNome: '',
    clienteId: '',
    clienteNome: '',
  })
  const pedido = {
    pessoa: { nome: 'Zé' },
    posse: [posse('Rádio', 'emprestimo'), posse('Camisa', 'pessoal'), posse('Pilha', 'consumo')],
    marca,
    hoje: HOJE,
    emitidoPor: '',
  }
  const termo = papelDaDevolucao({ ...pedido, prestador: true })
  // The worker paid by the day gets the loan and the consumable but not the personal item, and the
  // "Tipo" heading disappears. The pattern ">Tipo<" matches a whole cell, not the word inside a
  // sentence.
  expect([
    termo.includes('Rádio'),
    termo.includes('Pilha'),
    termo.includes('Camisa'),
    termo.includes('>Tipo<'),
  ]).toEqual([true, true, false, false])
  expect(papelDaDevolucao({ ...pedido, prestador: false })).toContain('>Tipo<')
})
