/*
 * Checks the life of an inspection: starting a form, carrying over damage from the previous one,
 * listing what is missing, comparing the two, recording it, reading it back and approving it. The
 * small builders at the top make damaged parts and a previous inspection, and a fixed current time
 * keeps the day counts the same on each run. The round-trip case joins the two halves, since it
 * passes what montarVistoria records to lerVistoria.
 */
import { describe, expect, it } from 'vitest'
import type { FinalidadeDoUso, ParteDaVistoria } from '../tipos'
import { aprovacaoDaVistoria, montarVistoria } from './registroDaVistoria'
import { lerVeiculo, MODELOS_DA_CASA } from './veiculo'
import {
  compararComAnterior,
  completarVistoria,
  finalidadeVazia,
  fraseDaEntrega,
  fraseDosItens,
  lerAnterior,
  lerVistoria,
  mensagemDoSaltoDeKm,
  pendenciaDaFinalidade,
  pendenciasDaVistoria,
  rotuloDaFinalidade,
  saltoDeKm,
  vistoriaDoModelo,
  vistoriaEmBranco,
} from './vistoria'

/**
 * Keeps just the sentences, so the cases compare what the person reads and in which order.
 */
const oQueFalta = (...conferencia: Parameters<typeof pendenciasDaVistoria>) =>
  pendenciasDaVistoria(...conferencia).map(({ texto }) => texto)

const AGORA = '2026-06-10T15:00:00.000Z'
const avaria = (avarias: string[], resto: Partial<ParteDaVistoria> = {}): ParteDaVistoria => ({
  situacao: 'avaria',
  avarias,
  observacao: '',
  fotos: [],
  ...resto,
})
/**
 * Goes through lerAnterior, so the comparisons run on data as it is read and not on a hand-made
 * object. resto comes last and can replace the 1000 km.
 */
const antes = (partes: Record<string, ParteDaVistoria>, resto = {}) =>
  lerAnterior({ id: 'antes', tipo: 'Devolução', em: '2026-06-01', motoristaNome: 'Ana', km: 1000, partes, ...resto })!

describe('o salto de km', () => {
  // Three hours after 45.000, reaching 46.000 still passes: less than a day gets the full 1.000 km
  // of one day. In the last row, removing one digit from 145.100 can leave 45.100, 15.100, 14.100,
  // 14.500 or 14.510, and 45.100 is the one that is not below the last record, so it is suggested.
  it.each([
    ['igual ao último', 45_000, { km: 45_000, em: AGORA }, false, null],
    ['sem último', 999_999, { km: 0, em: AGORA }, false, null],
    ['no limite de um dia', 46_000, { km: 45_000, em: '2026-06-10T12:00:00Z' }, false, null],
    ['sem saber de quando', 75_000, { km: 45_000, em: '' }, false, null],
    ['um a mais, e só um serve', 145_100, { km: 45_000, em: AGORA }, true, 45_100],
  ])('%s', (_, km, ultima, salto, sugestao) => {
    expect(saltoDeKm(km, ultima, AGORA)).toMatchObject({ salto, sugestao })
  })

  it('diz de onde veio a conta e como se libera', () => {
    // From 7 to 10 June at the same hour there are 3 days, which allow 3.000 km; going from 45.000
    // to 49.000 is 4.000, hence the message.
    const ultima = { km: 45_000, em: '2026-06-07T15:00:00Z' }
    expect(mensagemDoSaltoDeKm(49_000, saltoDeKm(49_000, ultima, AGORA), ultima)).toBe(
      'O último km registrado deste carro é 45.000; você escreveu 49.000, o que daria 4.000 km rodados em 3 dias — mais que o limite de 1.000 km por dia (3.000 km para esse tempo). Confira o painel. Se o carro rodou isso mesmo, quem cuida da frota libera com o motivo (Frota → o veículo → "Liberar km fora do esperado").',
    )
  })
})

describe('o que falta para salvar', () => {
  // Completing a blank form fills in the conference of the vehicle and the place of pick-up. The
  // km, fuel, panel photo and purpose are set on top, and the result is the form with nothing
  // pending that the table below spoils one point at a time.
  const pronta = {
    ...completarVistoria({ ...vistoriaEmBranco(), veiculoId: 'v1' }, null, 'Garagem'),
    km: 1200,
    combustivelPct: 50,
    fotoPainel: 'painel.jpg',
    finalidade: { ...finalidadeVazia('setor'), texto: 'Compras' },
  }
  // The vehicle carries a release in all the rows that use it, so the table can tell a release on
  // the vehicle alone from one the form carries too.
  const veiculo = lerVeiculo({ kmAtual: 1000, liberacaoKm: { porUid: 'c', motivo: 'Painel trocado' } }, 'v1')
  const { liberacaoKm } = veiculo

  it('a vistoria completa nada deve', () => {
    expect(oQueFalta(pronta, { veiculo, agoraIso: AGORA, temAssinatura: true })).toEqual([])
  })

  it('em branco, diz tudo, na ordem em que se preenche', () => {
    const perguntas = [{ id: 'p', texto: 'O freio está bom?' }]
    const form = {
      ...vistoriaEmBranco(),
      partesPrevistas: ['capo', 'teto'],
      itensPrevistos: ['documento', 'chave'],
      perguntas,
    }
    // toEqual fixes the order as well as the wording: vehicle, parts, panel, cleanliness, items,
    // questions, purpose, pick-up and signature last.
    expect(oQueFalta(form, { temAssinatura: false })).toEqual([
      'Escolha o veículo.',
      'Faltam conferir 2 partes do carro. Toque nelas no desenho, ou use "Marcar o restante como sem avaria".',
      'Falta a quilometragem do painel.',
      'Falta a foto do painel (mostrando a quilometragem).',
      'Falta o nível de combustível.',
      'Falta dizer se o carro está limpo por dentro.',
      'Falta dizer se o carro está limpo por fora.',
      'Falta conferir os itens: documento do carro e chave.',
      'Falta responder: "O freio está bom?".',
      'Diga para que vai usar o carro.',
      'Diga onde você pegou o carro: na base ou com uma pessoa.',
      'Falta a sua assinatura.',
    ])
  })

  // In the first row the vehicle has a release but the form does not, and the lower km is still
  // refused; the second passes because both have it. A release does not excuse a negative km. The
  // vehicle has no date for its 1.000 km, yet 99.000 is still refused.
  it.each([
    ['km menor', { km: 900 }, {}, ['A quilometragem (900) está menor que a última registrada']],
    ['km menor, liberado no carro e na vistoria', { km: 900, liberacaoKm }, {}, []],
    ['liberado, mas negativo', { km: -1, liberacaoKm }, {}, ['A quilometragem não pode ser negativa.']],
    ['km impossível', { km: 99_000 }, {}, ['O último km registrado deste carro é 1.000; você escreveu 99.000']],
    [
      'sem o carro, vale a anterior',
      { km: 900 },
      { veiculo: null },
      ['A quilometragem (900) está menor que a da última vistoria'],
    ],
    [
      'avaria nova sem foto',
      { partes: { ...pronta.partes, teto: avaria(['amassado']) } },
      {},
      ['Tire ao menos uma foto da avaria nova em: Teto.'],
    ],
    ['avaria que já estava', { partes: { ...pronta.partes, capo: avaria(['amassado']) } }, {}, []],
    ['uma mensal não pergunta pela entrega', { tipo: 'Mensal', entrega: null, finalidade: null }, {}, []],
    ['sem exigir fotos', { fotoPainel: null, finalidade: null }, { exigirFotos: false }, []],
  ] as const)('%s', (_, mudanca, opcoes, frases) => {
    // The previous inspection has the hood dented and nothing on the roof. The same dent on the
    // hood therefore asks for no photo, while one on the roof does.
    const anterior = antes({ capo: avaria(['amassado']) })
    // opcoes is spread last so that a row can take the vehicle away; the km is then compared with
    // the 1.000 of the previous inspection, and the sentence changes.
    const faltam = oQueFalta({ ...pronta, ...mudanca }, { anterior, veiculo, agoraIso: AGORA, ...opcoes })
    // Each sentence is matched by a fragment, but the number of sentences must be exact, so an
    // extra pending point fails the row.
    expect(faltam).toEqual(frases.map(frase => expect.stringContaining(frase)))
  })
})

describe('a avaria que o carro já tinha', () => {
  // The roof is damaged with no kind of damage listed, an edge case that must still count as
  // damage already there.
  const anterior = antes({ capo: avaria(['amassado'], { observacao: 'Canto', fotos: ['a.jpg'] }), teto: avaria([]) })

  it('passa para quem preenche, também onde tudo começa "ok", e não conta como nova', () => {
    // With parts starting as "ok", the old damage would be hidden if it were not carried over
    // after that default.
    const modelo = { ...MODELOS_DA_CASA[0]!, partesJaOk: true }
    const preparada = vistoriaDoModelo(modelo, null, 'Retirada', anterior)
    const completada = completarVistoria(vistoriaEmBranco(), anterior)
    for (const { partes } of [preparada, completada]) {
      // The note gains a suffix and the photo does not come along: fotos is back to the empty list
      // of the builder.
      expect(partes.capo).toEqual(avaria(['amassado'], { observacao: 'Canto (já estava na vistoria anterior)' }))
      expect(partes.teto?.observacao).toBe('Já estava na vistoria anterior.')
      expect(partes.vigia?.situacao).toBe('ok')
    }
    // Completing from an already completed inspection must give the same parts, otherwise the
    // suffix would pile up in the note at each new inspection.
    const outraVez = completarVistoria(vistoriaEmBranco(), completada)
    expect(outraVez.partes).toEqual(completada.partes)
    expect(compararComAnterior(anterior, completada)).toMatchObject({
      novas: [],
      jaExistiam: [{ parte: 'capo' }, { parte: 'teto' }],
    })
  })

  it('a comparação separa o que é novo, o que havia e o que sumiu', () => {
    // The km drops from 1.000 to 900, so the distance is null and not -100, and kmVoltou records
    // the drop.
    const agora = antes(
      { capo: avaria(['amassado', 'arranhao']), teto: { ...avaria([]), situacao: 'ok' }, vigia: avaria(['trincado']) },
      { km: 900, limpezaInterna: 'sujo', itensDoVeiculo: { chave: 'falta' } },
    )
    const limpo = { ...anterior, limpezaInterna: 'limpo' as const, itensDoVeiculo: { chave: 'ok' as const } }
    const { novas, jaExistiam, naoAparecemMais, ...resto } = compararComAnterior(limpo, agora)
    // The comparison goes by kind of damage, not just by part: the hood appears here for its
    // scratch and below for the dent it already had.
    expect(novas.map(({ parte, avarias }) => [parte, avarias])).toEqual([
      ['capo', ['arranhao']],
      ['vigia', ['trincado']],
    ])
    expect(jaExistiam.map(({ parte, avarias }) => [parte, avarias])).toEqual([['capo', ['amassado']]])
    expect(naoAparecemMais.map(({ parte }) => parte)).toEqual(['teto'])
    // External cleanliness was given in neither inspection, and a missing answer does not count as
    // having got worse.
    expect(resto).toMatchObject({
      kmRodados: null,
      kmVoltou: true,
      itensQueSumiram: ['chave'],
      limpezaPiorou: { interna: true, externa: false },
    })
  })
})

it.each([
  [null, 'Diga para que vai usar o carro.', 'Sem finalidade informada'],
  [{ tipo: 'posto', postoId: 'p', postoNome: 'Sede', clienteNome: 'Loja' }, '', 'Posto · Sede (Loja)'],
  [{ tipo: 'escolta', codigo: 'E-1' }, 'Abra a vistoria pela missão de escolta.', 'Escolta · E-1'],
  [{ tipo: 'outro', texto: ' x ' }, 'Escreva para que vai usar o carro.', 'Outro ·  x '],
] as const)('a finalidade %j', (dados, pendencia, rotulo) => {
  // null stays null, since it stands for no choice made; the other rows are completed with the
  // empty fields of their type.
  const finalidade: FinalidadeDoUso | null = dados && { ...finalidadeVazia(dados.tipo), ...dados }
  expect([pendenciaDaFinalidade(finalidade), rotuloDaFinalidade(finalidade)]).toEqual([pendencia, rotulo])
})

it('o que se grava volta igual, e cada tipo só guarda o que é dele', () => {
  // Several values here are meant to change on the way: the plate is normalised, the spaces around
  // names go, 1200.4 becomes 1200, and the postoId left over from another kind of purpose is
  // dropped.
  const form = {
    ...completarVistoria(vistoriaEmBranco(), null, ' Garagem '),
    veiculoId: 'v1',
    placa: 'abc-1d23',
    modelo: ' Furgão ',
    km: 1200.4,
    fotoPainel: 'painel.jpg',
    fotoPainelHash: 'A'.repeat(64),
    finalidade: { ...finalidadeVazia('setor'), texto: 'Compras', postoId: 'de outra escolha' },
  }
  form.partes.capo = avaria(['amassado'], { ponto: [0.12345, -1.98765, 0.5] })
  const momento = { agoraISO: AGORA, geo: { lat: -23.5, lng: -46.6, precisaoM: 9 }, assinatura: 'data:,' }
  const registro = montarVistoria(form, { uid: 'ana', nome: 'Ana' }, momento)
  expect(registro).toMatchObject({ geo: { lat: -23.5, lng: -46.6 }, fotoPainelHash: null, assinadaPeloMotorista: true })
  // The signature image stays out of the record, which keeps the fact that the driver signed.
  expect(JSON.stringify(registro)).not.toContain('data:')
  const lida = lerVistoria(registro, 'x1')
  expect(lida).toMatchObject({ id: 'x1', modelo2: true, veiculo: 'ABC1D23 · Furgão', km: 1200, status: 'Pendente' })
  // The point is kept to three decimals: 0.12345 becomes 0.123 and -1.98765 becomes -1.988.
  expect(lida.partes.capo?.ponto).toEqual([0.123, -1.988, 0.5])
  expect(lida.finalidade).toEqual({ ...finalidadeVazia('setor'), texto: 'Compras' })
  expect(fraseDaEntrega(lida)).toBe('Ana declarou que pegou o veículo na base (Garagem).')

  // The same form, with pick-up and purpose filled in, loses both when its type is monthly.
  const mensal = montarVistoria({ ...form, tipo: 'Mensal' }, { uid: 'ana', nome: 'Ana' }, momento)
  expect([mensal.entrega, mensal.finalidade]).toEqual([null, null])
})

it('a decisão: a recusa diz o motivo e não leva assinatura', () => {
  const decisao = { uid: 'c', nome: 'Caio', agoraISO: AGORA, geo: null, assinatura: 'data:,' }
  expect(aprovacaoDaVistoria({ ...decisao, aprovada: true })).not.toHaveProperty('motivoReprovacao')
  // The reason is trimmed before it is cut: cutting first would count the leading space and leave
  // 499 letters. A signature is passed here too, and the refusal ignores it.
  expect(aprovacaoDaVistoria({ ...decisao, aprovada: false, motivo: ` ${'x'.repeat(600)}` })).toMatchObject({
    status: 'Reprovada',
    assinadaPeloAprovador: false,
    motivoReprovacao: 'x'.repeat(500),
  })
})

it('a leitura não acredita numa conferência automática que tem dono', () => {
  // Each case overrides an approved record marked as automatic. An approver's uid contradicts that
  // mark, so the uid wins and the automatic name is not filled in.
  const lida = (dados: object) => lerVistoria({ conferenciaAutomatica: true, status: 'Aprovada', ...dados }, 'v')
  expect(lida({})).toMatchObject({ conferenciaAutomatica: true, aprovadorNome: 'Conferência automática' })
  expect(lida({ aprovadorUid: 'c' })).toMatchObject({ conferenciaAutomatica: false, aprovadorNome: null })
  // 'todas' is not a list, so the expected parts fall back to the full set of 29.
  expect(lida({ partesPrevistas: 'todas' }).partesPrevistas).toHaveLength(29)
  // One above the highest odometer accepted, 9.999.999, so it is read as not informed.
  expect(lida({ km: 10_000_000 }).km).toBeNull()
})

it('os itens, numa frase', () => {
  const previstos = ['documento', 'chave', 'estepe']
  // With no answer at all the sentence is empty, so unanswered items are not reported as missing
  // from the vehicle.
  expect(fraseDosItens({}, previstos)).toBe('')
  expect(fraseDosItens({ documento: 'ok', chave: 'ok', estepe: 'ok' }, previstos)).toBe(
    'Todos os itens obrigatórios estavam no veículo (documento do carro, chave e estepe).',
  )
  expect(fraseDosItens({ documento: 'ok', chave: 'falta', estepe: 'falta' }, previstos)).toBe(
    'Estavam no veículo: documento do carro. Não estavam no veículo: chave e estepe.',
  )
})
