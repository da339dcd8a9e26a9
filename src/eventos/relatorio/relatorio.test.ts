/*
 * Checks the night report with fixed in-memory data, from the completeness check to the printed
 * HTML. One long test plays the life of a report: each transition returns a patch, the test
 * spreads it over the record as a caller would, and the result feeds the next step, so its
 * statements depend on their order. The other tests cover version comparison, the suggested
 * occurrence type, the text and counts on the paper, and the mark for late occurrences. Expected
 * times are in UTC-3, three hours behind the UTC inputs.
 */
import { describe, expect, test } from 'vitest'
import { sugerirTipoDeOcorrencia } from '../ocorrencias/tiposDeOcorrencia'
import type { Evento } from '../tipos'
import type { ConteudoDoRelatorio, OcorrenciaDoEvento } from '../tiposDaNoite'
import { diferencasEntreVersoes } from './diferencasEntreVersoes'
import { montarModeloDoRelatorio } from './modeloDoRelatorio'
import { papelDoRelatorioDaNoite } from './papelDoRelatorio'
import { presencasNoRelatorio } from './presencasNoRelatorio'
import { marcaDePosterior } from './registrarOcorrencia'
import {
  concluirCorrecao,
  conferirRelatorio,
  fecharRelatorio,
  normalizarRelatorio,
  reabrirParaCorrecao,
  relatorioPadrao,
  trilhaDoRelatorio,
} from './relatorio'

const PNG = 'data:image/png;base64,aGE='
const assinatura = { nome: 'Ana', cargo: '', em: '2026-10-21T08:40:00Z', rubricaDataUrl: PNG }
const efetivoConfirmado = { resumo: [{ qtd: 2, funcao: 'Vigilante' }], por: 'Ana' }
/**
 * Overrides replace whole top-level fields and are not merged deeper, so a test that changes one
 * part of `dinamica` or `encerramento` has to supply the complete object.
 */
const relatorio = (mais: Partial<ConteudoDoRelatorio> = {}) => ({ ...relatorioPadrao('n1'), ...mais })

describe('a conferência', () => {
  const nada = { presencas: [], ocorrencias: [], fotos: [] }
  // The headcount is confirmed here, yet it still counts as missing: a confirmation is worth
  // nothing without at least one presence. The message is then the one about presences, not the
  // request to confirm.
  test('sem presenças não se pede o efetivo, e ele continua a faltar', () => {
    const vazio = conferirRelatorio({ ...nada, f: relatorio({ efetivoConfirmado }) })
    expect(vazio.bloqueiam).toEqual([
      'Nenhuma presença registrada — não há efetivo para relatar.',
      'Assine o relatório — é a assinatura de quem responde pelo relato.',
    ])
    // Nada por classificar e nenhum achado por entregar: dois dos treze.
    expect(vazio.progresso).toBe(15)
  })
  test('o que falta se diz na ordem, e a retificação não precisa de classe', () => {
    // A single space in `entregueA` counts as empty because the check trims it, and the empty
    // description is shown as "sem descrição".
    const achado = { id: 'a', descricao: '', entregueA: ' ', entregueAs: null, devolvidoA: null, confirmado: false }
    // Zero attendance and `false` for theft are real answers, so neither gives a warning; `null`
    // alone means unanswered. Of the three occurrences just o1 is unclassified: o2 rectifies
    // another one and o3 carries its own type.
    const { bloqueiam, avisos } = conferirRelatorio({
      f: relatorio({
        assinatura,
        efetivoConfirmado,
        publicoAproximado: 0,
        houveFurto: false,
        houveAchados: true,
        achados: [achado, { ...achado, id: 'b', descricao: 'Bolsa', entregueA: 'Rita' }],
        encerramento: { gerenciaEncerrouAs: '05:00', varreduraAs: '05:30', texto: '' },
      }),
      presencas: [{ funcao: 'Vigilante' }],
      ocorrencias: [{ id: 'o1' }, { id: 'o2', retificaId: 'o1' }, { id: 'o3', tipo: 'briga' }],
      fotos: [{ secao: 'equipe' }, { secao: 'evento' }],
    })
    expect(bloqueiam).toEqual([])
    // Each found object reports its first gap alone. The first object is also unconfirmed, but the
    // missing recipient is what gets said.
    expect(avisos).toEqual([
      '1 ocorrência(s) sem classificação.',
      'Achado "sem descrição": falta quem recebeu pela casa.',
      'Achado "Bolsa": entrega não confirmada.',
    ])
  })
})

test('fechar, reabrir e concluir: cada um só na sua vez, e a versão só muda ao concluir', () => {
  const agora = '2026-10-21T09:00:00.000Z'
  const motivo = 'O público foi informado depois'
  const fotos = { antes: ['f1', 'f2'], depois: ['f1', 'f3', 'f4'] }
  const aberto = relatorio({ publicoAproximado: 1000 })
  // With several blocking items, the refusal carries the first one.
  expect(fecharRelatorio(aberto, { bloqueiam: ['Falta isto.', 'E isto.'], por: 'Ana' })).toEqual({
    ok: false,
    motivo: 'Falta isto.',
  })
  // `agora` is passed explicitly so that the dates in the trail do not depend on the clock: 09:00
  // UTC is printed as 06:00.
  const fechado = {
    ...aberto,
    ...(fecharRelatorio(aberto, { bloqueiam: [], por: 'Ana', agora }) as { patch: object }).patch,
  }
  expect(fechado).toMatchObject({ status: 'fechado', versao: 1, fechadoPor: 'Ana' })
  expect(trilhaDoRelatorio(fechado)).toEqual(['Versão 1, fechada em 21/10/2026, 06:00:00 por Ana.'])
  // "urgente" has 7 characters, below the minimum of 12, so the report stays closed.
  expect(reabrirParaCorrecao(fechado, { motivo: 'urgente', por: 'Ana' })).toEqual({
    ok: false,
    motivo: 'Escreva o motivo da correção (pelo menos 12 caracteres, explicando o porquê).',
  })
  const corrigindo = {
    ...fechado,
    ...(reabrirParaCorrecao(fechado, { motivo, por: 'Ana', agora }) as { patch: object }).patch,
    publicoAproximado: 1250,
  }
  // Reopening leaves `versao` at 1. Number 2 already sits in the new `alteracoes` entry and
  // reaches the report on conclusion.
  expect(corrigindo).toMatchObject({ status: 'corrigindo', versao: 1 })
  // A report in correction gets its own message here, different from the one for a report that is
  // simply closed.
  expect(fecharRelatorio(corrigindo, { bloqueiam: [], por: 'Ana' })).toMatchObject({
    motivo: 'Este relatório está em correção — conclua a correção pela central.',
  })
  const concluido = concluirCorrecao(corrigindo, fechado, fotos, agora)
  expect(concluido).toMatchObject({ ok: true, patch: { status: 'fechado', versao: 2 } })
  const segunda = { ...corrigindo, ...(concluido as { patch: object }).patch }
  // From f1, f2 to f1, f3, f4: f3 and f4 were added and f2 removed, hence 2 photos to 3 with both
  // movements told. The line for version 1 gives way to the correction's own line.
  expect(trilhaDoRelatorio(segunda)).toEqual([
    'Versão 2 — corrigida por Ana em 21/10/2026, 06:00:00 (reaberta em 21/10/2026, 06:00:00). Motivo: O público foi informado depois',
    '  · Público aproximado: 1.000 → 1.250',
    '  · Fotos: 2 foto(s) → 3 foto(s) — 2 acrescentada(s), 1 removida(s)',
  ])
  // Sem a versão anterior não há o que medir.
  const semCopia = concluirCorrecao(corrigindo, null, fotos, agora) as { patch: Partial<ConteudoDoRelatorio> }
  expect(trilhaDoRelatorio({ ...corrigindo, ...semCopia.patch })[1]).toBe(
    '  · Nenhuma diferença medida entre as duas versões.',
  )
  expect(concluirCorrecao(fechado, null, fotos)).toMatchObject({ motivo: 'Este relatório não está em correção.' })
})

test('mudar a ordem não é mudança; o que se lê igual também não', () => {
  const [a, b] = [
    { item: 'Rádio', quantidade: 2 },
    { item: 'Colete', quantidade: 8 },
  ]
  // The non-null assertions are needed because destructuring an array may be typed as possibly
  // undefined under strict index checking.
  const antes = relatorio({ equipamentos: [a!, b!], riscos: ['x', 'y'] })
  const depois = relatorio({
    equipamentos: [b!, a!],
    riscos: ['y', 'x'],
    dinamica: { briefingAs: null, rondaBanheiros: true, texto: '  ' },
    houveFurto: true,
    ocorrenciasTipo: { abcdefgh: 'briga' },
  })
  // Swapped equipment and risks give no entry, nor does a `dinamica` whose text is just spaces,
  // since it reads the same as an empty one. The occurrence is labelled with the first six
  // characters of its id, abcdefgh becoming abcdef.
  expect(diferencasEntreVersoes(antes, depois)).toEqual([
    { campo: 'Houve furto', de: '(sem resposta)', para: 'Sim' },
    { campo: 'Classificação das ocorrências', de: '(nenhuma)', para: 'abcdef: Briga ou agressão' },
  ])
})

// The pairs guard against matching on word beginnings: "Brigadista" must not count as "briga", nor
// "Socorro" as "soco". Case does not matter, aggression wins over theft when a text has both, and
// a text with no clue gives null.
test.each([
  ['Houve BRIGA no bar', 'briga'],
  ['Brigadista socorreu uma pessoa', 'medico'],
  ['Socorro a mulher que desmaiou', 'medico'],
  ['Levou um soco', 'briga'],
  ['Não encontrou o celular', 'perda'],
  ['Celular furtado por um homem que empurrou outro', 'briga'],
  ['Reclamação do som', 'desinteligencia'],
  ['Tudo calmo', null],
])('%s → %s', (texto, tipo) => expect(sugerirTipoDeOcorrencia(texto)).toBe(tipo))

test('o papel: o texto revisado com o original, quem entrou à parte sem o nome, e nada que se escreva vira HTML', () => {
  // The cast to `never` lets a partial occurrence pass where the full type is demanded. The raw
  // text holds a typing error and HTML tags on purpose, to tell it apart from the revised text and
  // to test escaping.
  const ocorrencia = (mais: Partial<OcorrenciaDoEvento>) =>
    ({
      id: 'o1',
      texto: 'brga no <b>bar</b>',
      autorNome: 'Rui',
      em: '2026-10-21T02:40:00Z',
      foto: null,
      ...mais,
    }) as never
  // `normalizarRelatorio` fills in what the stored fragment lacks, such as the bathroom patrol
  // being on, which is why the expected `dinamica` speaks of it.
  const modelo = montarModeloDoRelatorio({
    evento: { nome: '', localNome: 'Clube', localEndereco: null, data: '2026-10-20', horaInicio: '21:00' },
    presencas: presencasNoRelatorio({ escalados: [] }, [
      { prestadorId: 'a', funcao: 'Vigilante' },
      {
        prestadorId: 'Beto',
        funcao: 'Vigilante',
        lancadaPelaCoordenacao: true,
        lancadaPor: 'Ana',
        lancadaMotivo: 'O tablet falhou',
      },
    ]),
    fechamento: normalizarRelatorio(
      {
        riscos: [],
        houveAchados: false,
        ocorrenciasTipo: { o1: 'briga' },
        ocorrenciasRevisadas: { o1: { texto: 'Briga no bar', por: 'ia', autorNome: 'Ana' } },
      },
      'n1',
    ),
    ocorrencias: [ocorrencia({}), ocorrencia({ id: 'o2', retificaId: 'o1', texto: 'Foi no palco' })],
    fotos: [],
    nomeEmpresa: 'Alfa',
  })
  // `toMatchObject` compares array lengths, so the single entry also proves that the rectification
  // o2 gets no number of its own. 02:40 UTC is 23:40 of the previous evening. With no briefing
  // time given, the text takes the event's start, 21:00.
  expect(modelo).toMatchObject({
    totalPessoas: 2,
    versao: 1,
    ocorrencias: [{ numero: '6.1', hora: '23:40', tipo: 'Briga ou agressão', grave: true, texto: 'Briga no bar' }],
    dinamica:
      'A equipe da Alfa se apresentou às 21:00 horas em Clube e recebeu as orientações da noite. Durante todo o evento houve ronda nos banheiros e nas áreas de circulação.',
  })
  // Normalising keeps the stored empty risk list, and the model still has to number more than
  // three risks.
  expect(modelo.riscosNumerados.length).toBeGreaterThan(3)
  const html = papelDoRelatorioDaNoite({ modelo, layout: { nomeExibicao: 'Alfa' }, empresa: { nome: 'Alfa' } })
  expect(html).toContain('brga no &lt;b&gt;bar')
  expect(html).toContain('Presença lançada à mão: Vigilante, por Ana. Motivo: O tablet falhou')
  expect(html).toContain('Nenhum objeto foi encontrado.')
  // "Beto" is the provider id of the presence entered by hand; the paper names its function, who
  // entered it and why, but not that id.
  expect(html).not.toContain('Beto')
  expect(html.match(/<section class="folha"/g)).toHaveLength(1)
})

test('o papel que a casa lê não se contradiz, não tem linhas em branco nem acaba uma frase em dois pontos', () => {
  // The same record is printed with both answers about found objects, so any difference comes from
  // `houveAchados` alone.
  const papel = (houveAchados: boolean) => {
    // "Bolsa.", "polícia." and "Clube Ltda." end in a full stop already, to show that the sentence
    // adds no second one. The equipment item is blank and must not leave a line or a heading.
    const fechamento = normalizarRelatorio(
      {
        houveAchados,
        equipamentos: [{ item: ' ', quantidade: 1 }],
        achados: [
          { id: 'a', descricao: 'Bolsa.', entregueA: 'Rita', entregueAs: null, devolvidoA: 'Ana S.', confirmado: true },
        ],
        apreensoes: [{ id: 'b', descricao: '', entregueA: 'polícia.' }],
        encerramento: { gerenciaEncerrouAs: null, varreduraAs: '05:00', texto: '' },
      },
      'n1',
    )
    const evento = { nome: '', localNome: 'Clube Ltda.', localEndereco: null, data: '2026-10-20', horaInicio: '' }
    const daNoite = { presencas: [], ocorrencias: [], fotos: [], nomeEmpresa: 'Alfa' }
    const modelo = montarModeloDoRelatorio({ evento, fechamento, ...daNoite })
    return papelDoRelatorioDaNoite({ modelo, layout: { nomeExibicao: 'Alfa' }, empresa: { nome: 'Alfa' } })
  }
  const html = papel(true)
  expect(html).toContain('— Bolsa. Entregue a Rita (entrega confirmada). Devolvido ao dono: Ana S.</p>')
  expect(html).toContain('— objeto sem descrição. Entregue a polícia.</p>')
  expect(html).toContain('sem pessoas no interior de Clube Ltda.</p>')
  expect(html).toContain('<b>1</b>objeto(s) encontrado(s)')
  expect(html).not.toContain('Equipamento')
  // The list still holds one object, but the answer "no" prevails and the count printed is 0.
  expect(papel(false)).toContain('<b>0</b>objeto(s) encontrado(s)')
})

test('só a ocorrência registrada depois da noite sai no papel como registro posterior', () => {
  // The night runs past midnight: it starts at 22:00 on the 20th and ends at 04:00 on the 21st, so
  // 01:00 is inside it and 09:00 is after.
  const noite = { data: '2026-10-20', horaInicio: '22:00', horaFim: '04:00' } as Evento
  const marca = (hora: string, mais?: Partial<Evento>) =>
    marcaDePosterior({ ...noite, ...mais }, Date.parse(`2026-10-21T${hora}:00-03:00`)).acrescentadaDepois
  expect([marca('01:00'), marca('09:00')]).toEqual([undefined, true])
  // 03:30 UTC is 00:30 local time. An event ended then makes 01:00 late, although the planned end
  // is 04:00.
  expect(marca('01:00', { encerradoEm: '2026-10-21T03:30:00Z' })).toBe(true)
})
