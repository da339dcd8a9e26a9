/*
 * Checks the term at three levels: the text of single fields, the answer to one question, and the
 * whole paper as HTML. The fixtures are shared: `EMPRESAS` holds the one known company, 'um', and
 * `NOMES` is built from it, so the id 'dois' plays a company that was removed. Several names
 * contain `&`, `<b>` or `<i>` to prove that they come out escaped. `pedido` varies only the fiscal
 * area, which is enough to move the seal between its two texts.
 */
import { expect, test } from 'vitest'
import { montarPapel } from '@/data/papel/documentoLayout'
import type { ItemAplicado, ResumoDaArea } from '../colecoes'
import { perguntaPorId } from '../questionario'
import { type AreaDaImplantacao, areasDaImplantacao, type RespostaDaImplantacao } from '../tipos'
import { nomesDosItens } from './nomesDosItens'
import { type PedidoDoTermo, papelDoTermo, respostaParaOTermo, valoresParaOTermo } from './termo'

/**
 * A complete stored answer; `mais` is spread last so that a test can replace a field, such as
 * `naoSei` or `nota`.
 */
const gravada = (valor: RespostaDaImplantacao | null, mais = {}) => ({
  valor,
  naoSei: false,
  nota: '',
  versao: 1,
  em: '2026-08-28T15:00:00Z',
  por: { nome: 'Ana <b>' },
  ...mais,
})
const EMPRESAS = gravada({ forma: 'lista', itens: [{ _id: 'um', valores: { nome: 'Alfa & Filhos' } }] })
/**
 * Other questions yield null, so the map has no names besides those of the companies.
 */
const NOMES = nomesDosItens(({ id }) => (id === 'empresas' ? EMPRESAS.valor : null))

test('cada valor se lê como no sistema, e o CPF só em parte', () => {
  const dizer = (id: string, valores: object) => valoresParaOTermo(perguntaPorId(id)!, { ...valores }, NOMES)
  // The salary is stored in cents, so 150000 reads 1.500,00. The CPF keeps its six middle digits,
  // and the company id is replaced by its name with the `&` escaped once.
  expect(dizer('funcionarios', { cpf: '529.982.247-25', empresa: 'um', admissao: '2026-01-31', salario: 150000 })).toBe(
    'CPF: ***.982.247-**; Empresa: Alfa &amp; Filhos; Data de admissão: 31/01/2026; Salário: 1.500,00',
  )
  // This CPF has ten digits and cannot be masked, so none of it is shown.
  expect(dizer('funcionarios', { cpf: '5299822472', empresa: 'dois' })).toBe('CPF: ***; Empresa: (item removido)')
  expect(dizer('tributos', { regime: 'simples' })).toBe('Regime tributário: Simples Nacional')
})

test('uma lista longa diz quantos itens ficaram de fora; uma empresa que saiu das respostas também se diz', () => {
  // 33 items pass the limit of 30 by three: one heading, 30 lines and one closing line give the 32
  // pieces expected below.
  const itens = Array.from({ length: 33 }, (_, i) => ({ _id: `i${i}`, valores: { nome: `Cargo ${i}` } }))
  const lista = respostaParaOTermo(perguntaPorId('cargos')!, gravada({ forma: 'lista', itens }), NOMES).split('<br/>')
  expect([lista[0], lista[1], lista.length, lista.at(-1)]).toEqual([
    '<b>33 itens</b>',
    '• Cargo: Cargo 0',
    32,
    '… e mais 3 (a lista inteira está no sistema)',
  ])
  // The answers of 'dois' are still printed although its name is gone; only the label changes.
  const porEmpresa = { um: { inscrita: 'sim' }, dois: { inscrita: 'nao' } }
  expect(respostaParaOTermo(perguntaPorId('alimentacao')!, gravada({ forma: 'porEmpresa', porEmpresa }), NOMES)).toBe(
    '<b>Alfa &amp; Filhos</b>: A empresa está inscrita no PAT?: Sim<br/><b>(empresa removida)</b>: A empresa está inscrita no PAT?: Não',
  )
})

/**
 * By default an area is 'azul', that is, checked, so a test that changes one area leaves the
 * others complete.
 */
const area = (mais: Partial<ResumoDaArea> = {}): ResumoDaArea => ({
  estado: 'azul',
  respondidas: 1,
  obrigatorias: 2,
  faltam: [],
  progresso: 50,
  concluidoEm: null,
  conferidoEm: null,
  ...mais,
})
const item = (situacao: ItemAplicado['situacao']): ItemAplicado => ({ campo: 'nome', rotulo: 'Nome', situacao })

/**
 * The fiscal answers cover a "don't know" with a note and an erased value. The applications cover
 * an item with the accountant, a whole record on hold with its own reason, an item awaiting
 * approval, and one with nothing pending.
 */
const pedido = (fiscal: ResumoDaArea): PedidoDoTermo => ({
  resumo: {
    orgNome: 'Alfa <i>',
    iniciadaEm: '2026-08-03T12:00:00Z',
    pctGeral: 90,
    setores: {
      ...(Object.fromEntries(areasDaImplantacao.map(({ id }) => [id, area()])) as Record<
        AreaDaImplantacao,
        ResumoDaArea
      >),
      fiscal,
    },
  },
  setores: {
    empresas: { empresas: EMPRESAS },
    fiscal: { contador: gravada(null, { naoSei: true, nota: 'Perguntem ao Zé' }), tributos: gravada(null) },
  },
  aplicacoes: [
    { rotulo: 'Empresa Alfa', itens: [item('aplicada'), item('do-contador')] },
    { rotulo: 'Posto Centro', situacao: 'espera', motivo: 'Falta o cliente', itens: [] },
    { rotulo: 'Cliente Beta', itens: [item('aguardando')] },
    { rotulo: 'Cliente pronto', itens: [item('igual')] },
  ],
  assinantes: [{ nome: 'Ana', papel: 'Sócia' }],
  marca: { empresa: 'Tarvo Control' },
  emitidoEm: '2026-08-31T15:00:00Z',
})

test('o termo diz o que foi respondido, o que falta e o que ainda não entrou', () => {
  // With fiscal in 'verde', four of the five areas are 'azul', hence "4 de 5" and the "Em
  // andamento" seal. The single item awaiting approval is that of Cliente Beta.
  const html = montarPapel(papelDoTermo(pedido(area({ estado: 'verde', faltam: ['tributos'] }))))
  for (const trecho of [
    'Em andamento',
    '4 de 5',
    '1 esperando aprovação',
    'Alfa &lt;i&gt;',
    'Ana &lt;b&gt;',
    'Não sabe — ver com o contador</i>: Perguntem ao Zé',
    '<b>Falta responder ou completar:</b> Tributos de cada empresa.',
    // Quem apagou a resposta também fica no termo.
    '<td>Tributos de cada empresa</td><td>—</td><td>',
    'Nenhuma resposta.',
    'Com o contador (',
    'Falta o cliente',
    'Espera aprovação',
    'data-lugar="assinatura_1"',
  ])
    expect(html).toContain(trecho)
  // Its one item is 'igual', which is not a pending state, so the record must stay out of the
  // table.
  expect(html).not.toContain('Cliente pronto')
  // The seal depends on the areas alone: it says "Concluída" here even with 90% filled in and
  // applications still pending.
  expect(montarPapel(papelDoTermo(pedido(area())))).toContain('Concluída')
})
