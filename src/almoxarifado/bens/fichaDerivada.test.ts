/*
 * Replays short hand-written event histories and checks what is derived from them: the asset's
 * record, the update of a record counted only in part, the place it returns to after repair, and
 * the state of its maintenance order. Each story is a list of steps that historia turns into full
 * events, dated one per day from 1 March 2026 and numbered e1, e2 and so on. So an expected dia(3)
 * or a reversal of 'e2' points at the third or the second step, unless a step sets its own date.
 * The table cases match partially: a field that a case does not name is not checked.
 */
import { expect, test } from 'vitest'
import type { EventoDoAtivo, LugarDoBem, OrdemDeManutencao, TipoDeEventoDoAtivo } from '../tipos'
import { comOQueFaltaContar, deOndeSaiuParaConserto, fichaDerivada } from './fichaDerivada'
import { ordemPelaHistoria } from './ordemPelaHistoria'
import { lugarAlmoxarifado } from './vocabulario'

/**
 * The two posts differ by id, and the id matters: whether an asset was where someone said it was
 * is decided by place type and id, never by name.
 */
const POSTO: LugarDoBem = { tipo: 'posto', id: 'p1', nome: 'Portaria' }
const OUTRO: LugarDoBem = { tipo: 'posto', id: 'p2', nome: 'Garagem' }
const ANA: LugarDoBem = { tipo: 'pessoa', id: 'ana', nome: 'Ana' }
/**
 * The workshop has a name but a null id, so an asset held there ends with a null posseId.
 */
const OFICINA: LugarDoBem = { tipo: 'terceiro', id: null, nome: 'Conserta Já' }

/**
 * A step gives the event type and only the fields that differ from the defaults. They are spread
 * last in historia, so a step can replace even the generated date.
 */
type Passo = [TipoDeEventoDoAtivo, Partial<EventoDoAtivo>?]
/**
 * The day is padded to two digits because comOQueFaltaContar compares dates as text: '2026-03-09'
 * sorts before '2026-03-10', while an unpadded 9 would sort after it.
 */
const dia = (n: number) => `2026-03-${String(n).padStart(2, '0')}T12:00:00.000Z`
/** O primeiro passo é no dia 1, o seguinte no dia 2. */
const historia = (...passos: Passo[]): EventoDoAtivo[] =>
  passos.map(([tipo, mais], i) => ({
    id: `e${i + 1}`,
    ativoId: 'b1',
    patrimonio: 'PAT-0001',
    tipo,
    quando: dia(i + 1),
    registradoPorUid: 'u',
    registradoPorNome: 'Léo',
    origem: null,
    destino: null,
    condicaoDepois: null,
    motivo: null,
    observacao: null,
    clienteId: null,
    ...mais,
  }))

/**
 * Used as the first step, this is event e1 on day 1: it leaves the asset in use at p1, with p1
 * also as its home post.
 */
const entrou: Passo = ['entrada', { destino: POSTO }]

// Each row holds a title, the steps and the expected part of the record. In the round trip through
// repair, the shipment on day 3 remembers Ana and her signed term. The return on day 4 names no
// destination, so the asset goes back to her with the term still signed, and the cost goes from 0
// to 90_00. A loss keeps that memory, which is why an asset lost at the workshop and then counted
// is under maintenance again instead of in use.
test.each<[string, Passo[], object]>([
  ['a entrada não é conferência', [entrou], { estado: 'em-uso', postoBaseId: 'p1', vistoEm: null, movidoEm: dia(1) }],
  [
    'com a pessoa, continua a ser do posto',
    [entrou, ['entrega', { destino: ANA, assinaturaDataUrl: 'data:' }]],
    { estado: 'em-uso', posseId: 'ana', postoBaseId: 'p1', termoAssinado: true, vistoEm: dia(2) },
  ],
  [
    'outro dono sem termo',
    [entrou, ['entrega', { destino: ANA, assinadoPeloRosto: true }], ['entrega', { destino: { ...ANA, id: 'bia' } }]],
    { posseId: 'bia', termoAssinado: false },
  ],
  [
    'no almoxarifado, não falta em posto nenhum',
    [entrou, ['transferencia', { destino: lugarAlmoxarifado }]],
    { estado: 'disponivel', posseTipo: 'almoxarifado', postoBaseId: null, postoBaseNome: '' },
  ],
  [
    'na assistência, e de volta a quem o tinha',
    [
      entrou,
      ['entrega', { destino: ANA, assinaturaDataUrl: 'data:' }],
      ['manutencao-envio', { destino: OFICINA }],
      ['manutencao-retorno', { valorCentavos: 90_00, condicaoDepois: 'regular' }],
    ],
    {
      estado: 'em-uso',
      posseId: 'ana',
      termoAssinado: true,
      postoBaseId: 'p1',
      custoManutencaoCentavos: 90_00,
      condicao: 'regular',
    },
  ],
  [
    'estornada a ida, a volta não o tira do lugar',
    [
      entrou,
      ['manutencao-envio', { destino: OFICINA }],
      ['manutencao-retorno', { valorCentavos: 90_00 }],
      ['estorno', { estornaEventoId: 'e2' }],
    ],
    { estado: 'em-uso', posseId: 'p1', custoManutencaoCentavos: 90_00 },
  ],
  [
    'levado a outro posto com a ordem aberta, fica lá quando ela se conclui',
    [
      entrou,
      ['manutencao-envio', { destino: OFICINA }],
      ['transferencia', { destino: OUTRO }],
      ['manutencao-retorno', { valorCentavos: 90_00 }],
    ],
    { estado: 'em-uso', posseId: 'p2', postoBaseId: 'p2', custoManutencaoCentavos: 90_00 },
  ],
  [
    'à espera do conserto no almoxarifado, é ainda do posto',
    [entrou, ['manutencao-envio', { destino: lugarAlmoxarifado }]],
    { estado: 'manutencao', posseTipo: 'almoxarifado', postoBaseId: 'p1', vistoEm: dia(2) },
  ],
  [
    'perdido e achado',
    [entrou, ['ocorrencia', { motivo: 'extravio' }], ['transferencia', { destino: OUTRO }]],
    { estado: 'em-uso', posseId: 'p2', postoBaseId: 'p2' },
  ],
  [
    'perdido, e lida a etiqueta dele no posto',
    [entrou, ['ocorrencia', { motivo: 'extravio' }], ['contagem']],
    { estado: 'em-uso', posseId: 'p1', vistoEm: dia(3) },
  ],
  [
    'perdido na assistência, e visto lá',
    [entrou, ['manutencao-envio', { destino: OFICINA }], ['ocorrencia', { motivo: 'extravio' }], ['contagem']],
    { estado: 'manutencao', posseTipo: 'terceiro' },
  ],
  [
    'dado por perdido no posto, quando a Ana já o tinha',
    [entrou, ['entrega', { destino: ANA }], ['ocorrencia', { motivo: 'extravio', origem: POSTO }]],
    { estado: 'em-uso', posseId: 'ana' },
  ],
  [
    'perdido por quem o tinha',
    [entrou, ['entrega', { destino: ANA }], ['ocorrencia', { motivo: 'extravio', origem: ANA }]],
    { estado: 'extraviado', posseId: 'ana' },
  ],
  [
    'baixado: ninguém o tem, e o que chega depois não o traz de volta',
    [entrou, ['baixa', { motivo: 'roubo' }], ['transferencia', { destino: OUTRO }]],
    { estado: 'baixado', posseTipo: null, postoBaseId: 'p1', baixaMotivo: 'roubo', baixadoEm: dia(2) },
  ],
  [
    'entregue depois da baixa, por quem não a conhecia: continua baixado, e consta com quem o recebeu',
    [entrou, ['baixa', { motivo: 'perda' }], ['entrega', { destino: ANA, assinaturaDataUrl: 'data:' }]],
    { estado: 'baixado', posseId: 'ana', termoAssinado: true },
  ],
  [
    'baixado no posto, quando a Ana já o tinha',
    [entrou, ['entrega', { destino: ANA }], ['baixa', { motivo: 'perda', origem: POSTO }]],
    { estado: 'baixado', posseId: 'ana' },
  ],
  [
    'baixado com quem o tinha',
    [entrou, ['entrega', { destino: ANA }], ['baixa', { motivo: 'dano', origem: ANA }]],
    { estado: 'baixado', posseTipo: null },
  ],
  [
    'reativado',
    [entrou, ['baixa', { motivo: 'perda' }], ['reativacao']],
    { estado: 'disponivel', posseTipo: 'almoxarifado', baixadoEm: null, baixaMotivo: '' },
  ],
  [
    'o estorno da baixa',
    [entrou, ['baixa', { motivo: 'perda' }], ['estorno', { estornaEventoId: 'e2' }]],
    { estado: 'em-uso', posseId: 'p1', baixadoEm: null },
  ],
  [
    'a preventiva conta o gasto',
    [entrou, ['ocorrencia', { motivo: 'preventiva', valorCentavos: 5_00 }]],
    { preventivaEm: dia(2), custoManutencaoCentavos: 5_00 },
  ],
  [
    'a entrada de um relógio adiantado não desfaz a entrega',
    [
      ['entrada', { destino: lugarAlmoxarifado, quando: dia(9) }],
      ['entrega', { destino: ANA }],
    ],
    { posseId: 'ana' },
  ],
  ['um bem de antes dos eventos', [['contagem', { origem: ANA }]], { posseId: 'ana', vistoEm: dia(1) }],
])('%s', (_, passos, ficha) => {
  // The history goes in newest first, so the result must not depend on the array already being in
  // chronological order.
  expect(fichaDerivada(historia(...passos).reverse())).toMatchObject(ficha)
})

test('o que o servidor ainda não contou já diz com quem o bem está, e não se conta duas vezes', () => {
  // This step costs money but does not move the asset, so movidoEm and vistoEm stay as they were.
  // The last expectation below depends on that.
  const gasto: Passo = ['ocorrencia', { motivo: 'preventiva', valorCentavos: 5_00 }]
  const eventos = historia(entrou, gasto, ['entrega', { destino: ANA }], ['devolucao', { destino: OUTRO }])
  // Builds the asset as it stands when only its first n events have been counted.
  const contado = (n: number) => ({ id: 'b1', patrimonio: '', categoria: '', ...fichaDerivada(eventos.slice(0, n)) })
  const tudo = contado(4)
  // With all four events counted, the latest date on the asset is day 4. No event is newer, so the
  // asset comes back unchanged.
  expect(comOQueFaltaContar(tudo, eventos)).toEqual(tudo)
  // The delivery on day 3 is newer than the latest date on the asset, so Ana already shows as the
  // holder.
  expect(comOQueFaltaContar(contado(2), eventos.slice(0, 3))).toMatchObject({ posseId: 'ana', movidoEm: dia(3) })
  // After two events the latest date on the asset is still day 1, since the entry sets movidoEm
  // and the preventive service sets neither date. The service of day 2 is therefore replayed,
  // which alone would bring the cost to 10_00. The asset's own total is kept instead, hence 5_00.
  expect(comOQueFaltaContar(contado(2), eventos)).toMatchObject({ posseId: 'p2', custoManutencaoCentavos: 5_00 })
})

test('do conserto, o bem volta a quem o tinha antes da primeira ida', () => {
  const ida: Passo = ['manutencao-envio', { destino: OFICINA }]
  // The count after the shipment leaves the asset under maintenance, so the remembered holder must
  // survive it.
  const noConserto = historia(entrou, ['entrega', { destino: ANA }], ida, ['contagem'])
  expect(deOndeSaiuParaConserto(noConserto)).toEqual(ANA)
  // Once the return has put the asset back at the post, the remembered place is dropped and there
  // is nothing left to give.
  expect(deOndeSaiuParaConserto(historia(entrou, ida, ['manutencao-retorno']))).toBeNull()
})

// The shipment is added in front of these steps as e1, so the first step of a row is e2. A null
// expectation means that the order must stay as it is. In the last row the write-off e3 is
// reversed but the return e2 still stands, so the order remains concluded.
test.each<[string, Partial<OrdemDeManutencao>, Passo[], object | null]>([
  ['a ida estornada a cancela', {}, [['estorno', { estornaEventoId: 'e1' }]], { situacao: 'cancelada' }],
  [
    'a volta estornada a reabre',
    { situacao: 'concluida', eventoRetornoId: 'e2' },
    [['manutencao-retorno'], ['estorno', { estornaEventoId: 'e2' }]],
    { situacao: 'aberta', eventoRetornoId: null },
  ],
  ['a baixa a cancela', {}, [['baixa']], { situacao: 'cancelada', eventoBaixaId: 'e2' }],
  ['a baixa não mexe na que já se concluiu', { situacao: 'concluida' }, [['baixa']], null],
  [
    'a baixa estornada a reabre',
    { situacao: 'cancelada', eventoBaixaId: 'e2' },
    [['baixa'], ['estorno', { estornaEventoId: 'e2' }]],
    { situacao: 'aberta', eventoBaixaId: null },
  ],
  ['a que alguém cancelou fica assim', { situacao: 'cancelada' }, [['baixa']], null],
  [
    'a que se concluiu antes da baixa que a cancelou não reabre com o estorno dela',
    { situacao: 'concluida', eventoRetornoId: 'e2', eventoBaixaId: 'e3' },
    [['manutencao-retorno'], ['baixa'], ['estorno', { estornaEventoId: 'e3' }]],
    null,
  ],
])('a ordem da assistência: %s', (_, campos, passos, mudanca) => {
  // The cast is needed because only the fields that these cases depend on are filled in.
  const ordem = { situacao: 'aberta', eventoEnvioId: 'e1', ...campos } as OrdemDeManutencao
  // The shipment has to come first: its id must be e1 to match the order's eventoEnvioId.
  const eventos = historia(['manutencao-envio', { destino: OFICINA }], ...passos)
  // Whether the asset is written off is derived from the same events, so a reversed write-off
  // arrives here as false.
  const mudou = ordemPelaHistoria(ordem, eventos, fichaDerivada(eventos).estado === 'baixado')
  // No change must be exactly null; an empty object would fail.
  if (mudanca) expect(mudou).toMatchObject(mudanca)
  else expect(mudou).toBeNull()
})
