/*
 * Checks that each declared kind of paper fills in the variables it says it fills, in its texts
 * and in its free blocks. For each entry in DECLARACOES the test writes provisional texts
 * containing all the variables, builds the paper with them, and looks for placeholders left over
 * and for texts that never appeared. The builders come from OUTROS or, when a kind is not there,
 * from the ready-made example. The data given to them is the minimum that makes the texts appear.
 */
import { expect, test, vi } from 'vitest'
import { papelTermoOpcaoVt } from '@/beneficios/transporte/ficha/papelTermoOpcaoVt'
import { papelMedidaDisciplinar } from '@/cadastro/disciplina/papelMedidaDisciplinar'
import { papelCartaDeReajuste } from '@/faturamento/papeis/papelCartaDeReajuste'
import { papelReciboDeRecebimento } from '@/faturamento/papeis/papelReciboDeRecebimento'
import { papelDoTermoDeRescisao } from './afastamentos/rescisao/papelRescisao'
import { papelDeDesmobilizacao } from './almoxarifado/postos/papelDeDesmobilizacao'
import { relatorioDaVisitaNoPosto } from './campo/acompanhar/relatorio/papelDaVisita'
import { abrirOrdemDeServico } from './campo/plano/ordemServico'
import { montarVisitasDaRota } from './campo/visitar/visitaEstado'
import { abrirPapel } from './data/papel/abrir'
import { comCorpoProvisorio } from './data/papel/corpo'
import { DECLARACOES } from './data/papel/declaracoes'
import { comTextosProvisorios } from './data/papel/textosDosPapeis'
import { exemploDoPapel } from './documentos/aparencia/previa/papeisComExemplo'
import { papelOrdemDeCompra } from './financeiro/papeis/papelOrdemDeCompra'
import { montarRelatorioDeTrajeto } from './rondas/equipe/trajeto/relatorioDeTrajeto'
import { relatorioDeAlteracoes } from './rondas/fazer/rondaAlteracaoRelatorio'

// Vitest lifts this above the imports, so the modules that open a paper already get the mock. It
// opens nothing, but it records the call, and the service order's content is read from there.
vi.mock('./data/papel/abrir', () => ({ abrirPapel: vi.fn(() => null) }))

const DIA = '2026-11-30'
const marca = { empresa: 'Alfa', cor: '#0f766e' }

/** Só o que cada papel lê: os registros inteiros são dos testes das salas. */
const comoPede = <T>(dados: object) => dados as T

const disciplinar = (tipo: string) =>
  papelMedidaDisciplinar({
    tipo,
    funcionario: { nome: 'Ana' },
    em: DIA,
    relato: 'Faltou.',
    layout: { nomeExibicao: 'Alfa', corPrimaria: '', logoDataUrl: '' },
  })

/**
 * The answer decides which version of the term is built. Both are needed, so the caller runs it
 * with false and with true.
 */
const opcaoDoVale = (naoQuerOVale: boolean) =>
  papelTermoOpcaoVt({
    layout: { nomeExibicao: 'Alfa', corPrimaria: '', logoDataUrl: '' },
    colaborador: { nome: 'Ana' },
    naoQuerOVale,
    trechos: [],
    tabela: [],
    integracoes: [],
    emitidoEm: new Date(DIA),
  })

/**
 * Two items, one going where the caller says and one staying "com-pessoas", so that a single paper
 * covers two destinations.
 */
const desmobilizacao = (tipo: string, destino: string) =>
  papelDeDesmobilizacao(
    comoPede({
      doc: {
        tipo,
        codigo: 'X',
        postoNome: 'Portaria',
        totalItens: 2,
        itens: [{ destino }, { destino: 'com-pessoas' }],
      },
      marca,
      agoraMs: Date.parse(DIA),
    }),
  )

const ronda = (execucoes: object[]) =>
  relatorioDeAlteracoes(
    comoPede({ execucoes, alteracoes: [], rondaNome: 'R', postoNome: 'P', clienteNome: 'C', data: DIA, marca }),
  )

const visita = () => {
  const parada = { postoId: 'p1', postoNome: 'Portaria', lat: 0, lng: 0, raioM: 1, ordem: 1 }
  // The empty visit comes from the app's own function, so it has the shape the report expects;
  // just the fields that matter here are filled in afterwards.
  const [vazia] = montarVisitasDaRota(comoPede({ obrigacoes: ['Fachada'], paradas: [parada] }))
  const em = `${DIA}T12:00:00.000Z`
  // Arrival, departure, summary and one observation are all present, so that the report has those
  // parts to write.
  const feita = {
    ...vazia!,
    chegadaEm: em,
    saidaEm: em,
    resumo: 'Tudo certo.',
    resumoEm: em,
    observacoes: [{ id: 'o', em, texto: 'Luz queimada', fotos: [] }],
  }
  return relatorioDaVisitaNoPosto(
    comoPede({
      exec: { data: DIA, supervisorNome: 'Davi', visitas: [feita] },
      postoId: 'p1',
      postoNome: 'Portaria',
      ordemDosPostos: ['p1'],
      cliente: { nome: 'C' },
      marca,
      checklist: null,
      fotos: {},
      historico: [{ data: DIA, supervisorNome: 'Rui', minutos: 25, pct: 80, ocorrencias: 0, texto: '' }],
    }),
  )
}

/**
 * Builders by kind, kept as functions because they must run inside the provisional texts; a paper
 * built earlier would carry the usual ones. Where one version does not show all the texts, several
 * are joined into a single string: a text then counts as present if any version has it. The
 * disciplinary paper, for example, joins a warning, a suspension and a return from impediment.
 */
const OUTROS: Readonly<Record<string, () => string>> = {
  'recibo-recebimento': () =>
    papelReciboDeRecebimento({
      fatura: {
        ...{ id: 'f', status: 'Paga', clienteId: 'c', valorCentavos: 100, dataVencimento: DIA },
        retencoes: {
          brutoCentavos: 100,
          totalRetidoCentavos: 10,
          liquidoCentavos: 90,
          creditoInssCentavos: 0,
          itens: [],
        },
      },
      clienteNome: 'C',
      contaApelido: 'Banco',
      marca,
    }),
  'carta-reajuste': () =>
    papelCartaDeReajuste({
      ...{ clienteNome: 'C', contratoNumero: 'CT-1', indice: 'IPCA', percentual12m: 4.62, aPartirDe: DIA, marca },
      ...{ valorAtualCentavos: 100, valorNovoCentavos: 105 },
    }),
  'ordem-de-compra': () =>
    papelOrdemDeCompra(comoPede({ pedido: { id: 'p', itens: [], cotacoes: [], observacao: 'Obs.' }, marca })),
  'ordem-de-servico': () => {
    // This one hands its content to abrirPapel, so the paper is the first argument of the latest
    // call to the mock. It has to be read right after, before another paper is opened.
    abrirOrdemDeServico(comoPede({ contrato: { id: 'c', numero: 'CT-1' }, postos: [], marca, hoje: DIA }))
    return vi.mocked(abrirPapel).mock.lastCall![0]
  },
  'termo-rescisao': () =>
    papelDoTermoDeRescisao(
      comoPede({
        func: { nome: 'Ana' },
        entrada: { admissao: '2020-01-02', desligamento: DIA, motivo: 'sem-justa-causa' },
        r: { verbas: [], direitos: ['Sacar o FGTS.'], avisos: [], liquidoCentavos: 1000, pagarAteISO: DIA },
      }),
      marca,
    ),
  'desmobilizacao-custodia': () =>
    desmobilizacao('custodia', 'custodia') +
    desmobilizacao('desmobilizacao', 'recolher') +
    desmobilizacao('desmobilizacao', 'devolver-cliente'),
  'relatorio-ronda-alteracoes': () =>
    ronda([{ id: 'a', iniciadaEm: `${DIA}T01:00:00Z`, passagens: [], totalCheckpoints: 0 }]),
  'relatorio-trajeto': () =>
    montarRelatorioDeTrajeto({
      ...{ dia: DIA, diaAte: DIA, horaDe: '00:00', horaAte: '23:59', nome: 'Ana', marca, enderecos: [] },
      pontos: [{ lat: -22.9, lng: -43.2, em: `${DIA}T12:00:00.000Z` }],
    })!,
  'documento-disciplinar': () =>
    ['advertencia-escrita', 'suspensao-3', 'regresso-impedimento'].map(disciplinar).join(''),
  'relatorio-visita-posto': visita,
  'termo-opcao-vt': () => [false, true].map(opcaoDoVale).join(''),
}

test.each(Object.keys(DECLARACOES))('%s preenche, em cada texto e bloco, tudo o que diz que preenche', tipo => {
  // textos are the fixed texts that can be replaced, secoes says whether the paper takes blocks,
  // and the keys of variaveis are the names it promises to fill.
  const { textos, secoes, variaveis } = DECLARACOES[tipo]!
  // With variables a and b this gives "{{a}} {{b}}", and the whole string goes into each text. A
  // variable filled in one text but forgotten in another is therefore caught.
  const todas = Object.keys(variaveis)
    .map(nome => `{{${nome}}}`)
    .join(' ')
  // The key in brackets marks the text, so that it can be found in the finished paper whatever the
  // variables turn into.
  const escritos = Object.fromEntries(textos.map(({ chave }) => [chave, `[${chave}] ${todas}`]))
  // A kind without sections gets no block, and then no "[bloco]" mark is expected below either.
  const blocos = secoes.length ? [{ id: 'livre', tipo: 'texto', texto: `[bloco] ${todas}` }] : []
  // A new kind in DECLARACOES needs an example or an entry in OUTROS; with neither, calling the
  // missing example throws and the test fails.
  const montar = OUTROS[tipo] ?? (() => exemploDoPapel(tipo)!(marca))
  // The texts wrap the body and the body wraps the builder, so both replacements are in force
  // while the paper is built. The <wbr> tags go because one in the middle of a mark or placeholder
  // would hide it from the searches below.
  const papel = comTextosProvisorios(tipo, escritos, () => comCorpoProvisorio(tipo, { blocos }, montar)).replaceAll(
    '<wbr>',
    '',
  )
  // The 40 characters before a leftover placeholder are there for the failure message: they show
  // which text it was in. With the g flag the matches come as a list, or null when there are none.
  expect(papel.match(/.{40}\{\{.*?\}\}/g)).toBeNull()
  const escritosNele = [...Object.keys(escritos), ...blocos.map(() => 'bloco')]
  // The other half of the check: a text that was never printed leaves no placeholder behind and
  // would pass the search above. Listing the missing keys, instead of counting them, names them in
  // the failure.
  expect(escritosNele.filter(chave => !papel.includes(`[${chave}]`))).toEqual([])
})
