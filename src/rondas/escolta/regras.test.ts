/*
 * Exercises the escort-mission rules as plain functions, with no server or screen. The builders at
 * the top make one complete mission and a context in which nothing is pending; a test then changes
 * a few fields and compares the keys, texts or positions that come back. Mission fixtures pass
 * through normalizarEscolta first, so the rules see data in the shape the normaliser gives it. The
 * fixtures agree with each other by name (Ana has uid u-Ana, weapon aAna and vest cAna), and a
 * change to one builder has to be carried to the others. Later tests feed the result of one
 * position reading into the next, so the order of the readings matters there.
 */
import { expect, test } from 'vitest'
import { ausenciasParaEscalar } from '@/escalas/conferir/ausencias'
import { normalizarBem } from './bemDaEscolta'
import { cuidadoComAAusencia } from './cadastros'
import { dadosParaSalvarEscolta, formularioDaEscolta, formularioVazioDeEscolta } from './formularioDaEscolta'
import { faltasDaLiberacao } from './liberacoes'
import { normalizarEscolta, normalizarLiberacoes } from './normalizar'
import { novaPosicao } from './novaPosicao'
import { ocupadosNoDia } from './ocupadosNoDia'
import { diferencasNaVolta, faltasDaCautela, faltasParaIniciar } from './partidaEVolta'
import { viaturasSemResposta } from './pedidoDeProva'
import {
  type ContextoDaEscolta,
  type PessoaDaEscolta,
  pendenciasDaMissao,
  pendenciasDaPessoa,
  pendenciasQueSeguram,
} from './pendencias'
import { juntarEmails } from './planejar/QuemAcompanha'
import { rotuloDoBem } from './planejar/rotuloDoBem'
import { afinarRota, distanciaDaRota } from './rota'
import { situacaoDoTripulante } from './situacaoDoTripulante'
import { textoDaBaixa, textoDaLiberacao } from './textosDaEscolta'

/**
 * The mission leaves on this day, and the escort course in pessoa expires on it too. The complete
 * mission expects no pendency, so a validity still counts on its last day.
 */
const DIA = '2026-04-10'
const pessoa = (nome: string, resto: Partial<PessoaDaEscolta> = {}): PessoaDaEscolta => ({
  nome,
  desligado: false,
  uid: `u-${nome}`,
  cnvValidade: '2027-01-01',
  cursoEscoltaValidade: DIA,
  ...resto,
})
/**
 * The serial number is the id itself. The spread comes last and is shallow: a test that passes
 * especificacoes replaces the whole object, which is how the expired CR further down gets in.
 */
const arma = (id: string, resto: object = {}) =>
  normalizarBem(
    {
      categoria: 'Arma de fogo',
      serie: id,
      especificacoes: { validadeCR: '2027-01-01' },
      estado: 'disponivel',
      ...resto,
    },
    id,
  )
const colete = (id: string) =>
  normalizarBem({ categoria: 'Colete balístico', serie: id, especificacoes: { validadeCA: '2027-01-01' } }, id)

const NOMES = ['Ana', 'Bia', 'Caio', 'Davi']
/**
 * Occupied people and goods are left out here; a test that needs them adds ocupados through
 * chaves. The goods are keyed by their own id, which has to match the armaId and coleteId written
 * by tripulante.
 */
const contexto: ContextoDaEscolta = {
  pessoas: new Map(NOMES.map(nome => [nome, pessoa(nome)])),
  veiculos: new Map([['v1', { ativo: true, manutencaoAbertas: 0, emUsoPorOutro: false }]]),
  bens: new Map(NOMES.flatMap(nome => [arma(`a${nome}`), colete(`c${nome}`)]).map(bem => [bem.id, bem])),
}
const tripulante = (nome: string, papel: string, resto: object = {}) => ({
  funcionarioId: nome,
  uid: `u-${nome}`,
  nome,
  papel,
  veiculoId: 'v1',
  armaId: `a${nome}`,
  armaDesc: `arma de ${nome}`,
  coleteId: `c${nome}`,
  coleteDesc: `colete de ${nome}`,
  ...resto,
})
/**
 * Four people in one vehicle, with one chefe and one motorista, is the smallest change-free case
 * that yields no pendency. Tests spread this object instead of altering it, because it is shared.
 */
const completa = {
  clienteNome: 'Porto',
  saidaPrevista: `${DIA}T22:00`,
  carga: { descricao: 'Eletrônicos' },
  origem: { lat: -22.9, lng: -43.2 },
  destino: { lat: -22.9, lng: -43.1 },
  ufAutorizada: 'RJ',
  viaturas: [{ veiculoId: 'v1', placa: 'ABC1D23', nome: 'SUV' }],
  equipe: [
    tripulante('Ana', 'chefe'),
    tripulante('Bia', 'motorista'),
    tripulante('Caio', 'vigilante'),
    tripulante('Davi', 'vigilante'),
  ],
}
const missao = (mudancas: object = {}) => normalizarEscolta({ ...completa, ...mudancas }, 'e1')
/**
 * Both arguments replace whole fields: passing veiculos drops the default map instead of adding to
 * it. Only the keys are kept, in the order the rules produced them.
 */
const chaves = (mudancas: object = {}, outro: Partial<ContextoDaEscolta> = {}) =>
  pendenciasDaMissao(missao(mudancas), { ...contexto, ...outro }).map(({ chave }) => chave)

test('a missão completa sai; cada coisa que falta diz a sua pendência, na ordem', () => {
  // The i-th change goes to the i-th crew member, and a missing one spreads undefined, which adds
  // nothing. So equipe({}, { armaId: 'aAna' }) leaves Ana alone and hands Bia the weapon Ana
  // already carries.
  const equipe = (...mudancas: object[]) => ({
    equipe: completa.equipe.map((dele, i) => ({ ...dele, ...mudancas[i] })),
  })
  const tres = { equipe: completa.equipe.slice(0, 3) }
  // toEqual compares the arrays in order, so moving a check inside the rules breaks this test even
  // when the same keys come out. Entering Davi twice gives three keys, since his weapon and his
  // vest are repeated along with him.
  expect({
    completa: chaves(),
    vazia: pendenciasDaMissao(normalizarEscolta({}, 'x'), contexto).map(({ chave }) => chave),
    interestadual: chaves({ interestadual: true }),
    tres: chaves(tres),
    doisSemMotorista: chaves({ equipe: [completa.equipe[0], completa.equipe[2]] }),
    semChefe: chaves(equipe({ papel: 'vigilante' })),
    mesmaArma: chaves(equipe({}, { armaId: 'aAna' })),
    mesmoColete: chaves(equipe({}, { coleteId: 'cAna' })),
    semArma: chaves(equipe({ armaId: '' })),
    duasVezes: chaves({ equipe: [...completa.equipe, completa.equipe[3]] }),
    noutraEscolta: chaves(
      {},
      { ocupados: { pessoas: new Set(['Ana']), bens: new Set(['cBia']), veiculos: new Set(['v1']) } },
    ),
    emManutencao: chaves(
      {},
      { veiculos: new Map([['v1', { ativo: true, manutencaoAbertas: 1, emUsoPorOutro: true }]]) },
    ),
  }).toEqual({
    completa: [],
    vazia: ['saida', 'cliente', 'carga', 'lugares', 'uf', 'viatura'],
    interestadual: ['aviso-uf'],
    tres: ['guarnicao-v1'],
    doisSemMotorista: ['guarnicao-v1', 'motorista-v1'],
    semChefe: ['chefe'],
    mesmaArma: ['arma-dup-aAna'],
    mesmoColete: ['colete-dup-cAna'],
    semArma: ['arma-Ana'],
    duasVezes: ['dup-Davi', 'arma-dup-aDavi', 'colete-dup-cDavi'],
    noutraEscolta: ['viatura-ocup-v1', 'ocup-Ana', 'bem-ocup-Bia'],
    emManutencao: ['viatura-man-v1', 'viatura-uso-v1'],
  })
  // O que se libera com um termo, e só enquanto ele vale.
  const pendencias = pendenciasDaMissao(missao(tres), contexto)
  const guarnicaoReduzida = { porNome: 'Rui', em: 'x' }
  // The waiver does not remove the pendency from the mission's list; pendenciasQueSeguram leaves
  // it out when the mission carries guarnicaoReduzida. Without the waiver the same list comes back
  // whole.
  expect(pendenciasQueSeguram(pendencias, missao({ ...tres, guarnicaoReduzida }))).toEqual([])
  expect(pendenciasQueSeguram(pendencias, missao(tres))).toEqual(pendencias)
})

test('a CNV vencida trava; a que ninguém lançou se libera com um termo', () => {
  // One day before DIA, the nearest date that counts as expired.
  const vencida = pessoa('Ana', { cnvValidade: '2026-04-09' })
  const semData = pessoa('Ana', { cnvValidade: '', cursoEscoltaValidade: '' })
  // toMatchObject still demands the same array length, so this also proves that the course, valid
  // until DIA, adds no second pendency.
  expect(pendenciasDaPessoa(vencida, DIA)).toMatchObject([
    { texto: 'Ana: CNV vencida em 09/04/2026.', liberavel: false },
  ])
  expect(pendenciasDaPessoa(semData, DIA).map(({ texto, liberavel }) => [texto, liberavel])).toEqual([
    ['Ana: CNV sem validade na ficha.', true],
    ['Ana: curso de escolta não informado na ficha.', true],
  ])
  expect(situacaoDoTripulante(vencida, DIA)).toEqual({
    motivo: 'CNV vencida em 09/04/2026',
    travada: true,
    precisaLiberacao: false,
  })
  // Releasing cnv alone is not enough, because the course date is blank as well. The next case
  // releases both, and precisaLiberacao turns false.
  expect(situacaoDoTripulante(semData, DIA, { liberados: ['cnv'] })).toMatchObject({
    travada: false,
    precisaLiberacao: true,
  })
  expect(situacaoDoTripulante(semData, '', { liberados: ['cnv', 'curso'] })).toMatchObject({
    motivo: expect.stringMatching(/ · liberado em emergência$/),
    precisaLiberacao: false,
  })
  // As férias dizem-se a quem escolhe, e não impedem.
  const ausencias = ausenciasParaEscalar([{ funcionarioId: 'ana', inicio: DIA, fim: DIA, status: 'Programada' }], [])
  // The leave starts and ends on DIA, so both ends of the period count as absent days.
  const deFerias = pessoa('Ana', { cuidado: cuidadoComAAusencia(ausencias, 'ana', DIA) })
  expect(situacaoDoTripulante(deFerias, DIA)).toEqual({
    motivo: 'está de férias neste dia',
    travada: false,
    precisaLiberacao: false,
  })
  expect(situacaoDoTripulante(null, DIA).motivo).toBe('fora do cadastro')
  expect(
    faltasDaLiberacao({ chaves: ['cnv', 'rg'], justificativaBasta: false, assinaturaPng: '', assumo: false }),
  ).toHaveLength(4)
})

test('o que está guardado se lê com os limites, venha como vier', () => {
  // Each value is nearly right: the status has a space where em_rota has an underscore, the
  // position lacks its lng, the papel has a capital letter. None is repaired; each falls back to
  // the default or to null.
  const lida = normalizarEscolta(
    {
      status: 'em rota',
      pontos: [{ nome: 'Pedágio' }, {}],
      equipe: [{ funcionarioId: '' }, { funcionarioId: 'f', papel: 'Chefe' }],
      ultimaPosicao: { lat: 1 },
      baixa: { por: 'portal' },
    },
    'e1',
  )
  // The single entry expected in equipe also shows that the member with an empty funcionarioId was
  // dropped, since toMatchObject checks the length of arrays.
  expect(lida).toMatchObject({
    status: 'planejada',
    ultimaPosicao: null,
    baixa: null,
    equipe: [{ papel: 'vigilante' }],
  })
  // Ids come from the place in the list, and the empty point keeps its place instead of vanishing.
  expect(lida.pontos.map(({ id }) => id)).toEqual(['p1', 'p2'])
  expect(normalizarLiberacoes([{ funcionarioId: 'f', chaves: ['rg'] }])).toEqual([])
  expect(normalizarBem({ serie: '77', patrimonio: 'PT9' }, 'b').descricao).toBe('Bem nº 77 (pat. PT9)')
})

test('a saída pede o material e a vistoria; a volta diz o que voltou diferente', () => {
  const custodia = { armaId: 'a1', armaDesc: 'Revólver', coleteId: 'c1', coleteDesc: 'Colete', cargas: 3 }
  // Custody records are keyed by uid, and Caio has none, so no record can be found for him. Ana
  // comes back with another weapon that has no description and one charge fewer.
  const escolta = missao({
    equipe: [tripulante('Ana', 'chefe'), tripulante('Bia', 'motorista'), tripulante('Caio', 'vigilante', { uid: '' })],
    cautelaSaida: { 'u-Ana': custodia, 'u-Bia': { ...custodia, cargas: 1 } },
    cautelaVolta: { 'u-Ana': { ...custodia, armaId: 'a2', armaDesc: '', cargas: 2 } },
  })
  // Ana's three charges pass and Bia's single one does not. The key 'cautela-' ends in the dash
  // because Caio's uid is empty.
  expect(faltasParaIniciar(escolta).map(({ chave }) => chave)).toEqual(['cargas-u-Bia', 'cautela-', 'vistoria-v1'])
  // The return is compared with what was signed out, not with the equipment planned for the crew
  // member. The vest is the same and gives no line; Bia, who has not returned anything, gives none
  // either.
  expect(diferencasNaVolta(escolta).map(({ texto }) => texto)).toEqual([
    'voltou com outra arma (nenhuma; saiu com Revólver)',
    'voltou com 2 carga(s); saiu com 3',
  ])
  const volta = { momento: 'volta', fotos: { arma: 'a', colete: 'b' }, pessoa: 'Rui', integra: false } as const
  // A return that is not intact needs its damage described: 'risco' is accepted, while the shorter
  // 'fura' adds a second fault to the missing photo.
  expect(faltasDaCautela({ ...volta, avaria: 'risco' })).toEqual(['Falta a foto: munição.'])
  expect(faltasDaCautela({ ...volta, avaria: 'fura' })).toHaveLength(2)
})

test('editar sem tocar em nada grava o mesmo, e nunca apaga a contra-senha nem os e-mails', () => {
  const escolta = missao({ temContraSenha: true, equipe: completa.equipe.slice(0, 2) })
  const form = formularioDaEscolta(escolta)
  expect(form).toMatchObject({ saidaData: DIA, saidaHora: '22:00', contraSenhaGuardada: true, emailsCarregados: false })
  // The two crew members are padded with blanks to the four seats the form shows for a vehicle.
  expect(form.viaturas[0]?.membros.map(({ funcionarioId }) => funcionarioId)).toEqual(['Ana', 'Bia', '', ''])
  // Asking for the face photo in the form does not suffice here: it is still saved as false.
  const dados = dadosParaSalvarEscolta({ ...form, fotoDoRostoNoRelatorio: true }, new Map())
  expect(dados).toMatchObject({ saidaPrevista: escolta.saidaPrevista, fotoDoRostoNoRelatorio: false })
  // Checked by key, because it is the absence of the key that says "leave the stored value alone".
  // The form knows that a contra-senha exists and that the e-mails were not loaded, so sending
  // either one as empty would be read as a change.
  expect(Object.keys(dados)).not.toContain('contraSenha')
  expect(Object.keys(dados)).not.toContain('emailsDoAcompanhamento')
  // A new mission has no stored e-mails to protect, so the empty list is sent.
  expect(dadosParaSalvarEscolta(formularioVazioDeEscolta(), new Map()).emailsDoAcompanhamento).toEqual([])
})

test('só as outras missões do dia, planejadas ou na rua, seguram a gente e o material', () => {
  // The first three are left out for different reasons: one is closed, one leaves the next day,
  // and one is the mission being edited. All four use v1, so a wrong inclusion would show in the
  // people or the goods rather than in the vehicle.
  const outras = [
    missao({ status: 'encerrada' }),
    normalizarEscolta({ ...completa, saidaPrevista: '2026-04-11T00:10' }, 'amanha'),
    normalizarEscolta({ ...completa, equipe: [tripulante('Bia', 'chefe')] }, 'atual'),
    normalizarEscolta({ ...completa, status: 'em_rota', equipe: [tripulante('Ana', 'chefe')] }, 'outra'),
  ]
  expect(ocupadosNoDia(outras, 'atual', `${DIA}T08:00`)).toEqual({
    pessoas: new Set(['Ana']),
    bens: new Set(['aAna', 'cAna']),
    veiculos: new Set(['v1']),
  })
  // With no departure date there is no day to compare, and nothing is held.
  expect(ocupadosNoDia(outras, 'atual', '').pessoas.size).toBe(0)
  // Saiu ontem à noite e ainda não voltou: a arma não pode sair outra vez hoje.
  expect(ocupadosNoDia(outras, 'nova', '2026-04-11T02:00').pessoas).toContain('Ana')
  // Numa viagem de dias, também não; a entregue há dias, que ninguém encerrou, já não segura nada.
  const emViagem = outras[3]!
  // Counts the goods held by Ana's mission, which left on the 10th, for a departure on the 13th: 2
  // is her weapon and her vest, 0 means they are free.
  const dias = (mudanca: object) => ocupadosNoDia([{ ...emViagem, ...mudanca }], 'nova', '2026-04-13T02:00').bens.size
  expect(dias({})).toBe(2)
  expect(dias({ status: 'entregue', entregueEm: '2026-04-12T23:00:00Z' })).toBe(2)
  expect(dias({ status: 'entregue', entregueEm: '2026-04-11T12:00:00Z' })).toBe(0)
  // Even a mission still en route does not hold its goods for ever.
  expect(ocupadosNoDia([emViagem], 'nova', '2999-01-01T02:00').bens.size).toBe(0)
})

test('a posição segue um telefone de cada vez, passa os pontos e acusa a saída do corredor', () => {
  // The route runs due east along latitude -22.9, so a change of latitude alone is the distance
  // from it.
  const naRua = missao({
    status: 'em_rota',
    rota: {
      pontos: [
        [-22.9, -43.2],
        [-22.9, -43.1],
      ],
    },
    pontos: [{ id: 'p', lat: -22.9, lng: -43.15, raioM: 100 }],
  })
  const lida = { uid: 'a', lat: -22.9, lng: -43.15, em: '2026-04-10T10:00:00Z', lidaEm: '', precisaoM: 10 }
  const mudou = novaPosicao(naRua, lida)!
  expect(mudou).toMatchObject({ pontosCumpridos: ['p'], ultimaPosicao: { distRotaM: 0, foraCorredor: false } })
  // novaPosicao returns just the fields that changed; the caller merges them into the mission
  // before the next reading.
  const depois = { ...naRua, ...mudou }
  // 0.01 degree south of the route is 0.01 × 111,320 = 1,113 m, the distance expected below.
  const outra = { ...lida, lat: -22.91, em: '2026-04-10T10:01:00Z' }
  // While phone a has a recent reading, one from phone b is refused. A reading older than the last
  // one kept is refused as well.
  expect(novaPosicao(depois, { ...outra, uid: 'b' })).toBeNull()
  expect(novaPosicao(depois, { ...lida, em: '2026-04-10T09:59:00Z' })).toBeNull()
  expect(novaPosicao(depois, outra)?.ultimaPosicao).toMatchObject({ distRotaM: 1113, foraCorredor: true })
  // With a precision of 800 m the same 1,113 m no longer proves that the vehicle left the
  // corridor.
  expect(novaPosicao(depois, { ...outra, precisaoM: 800 })?.ultimaPosicao).toMatchObject({ foraCorredor: false })
  // Fora do corredor, uma leitura de antena não é a volta: a seguinte daria outro alerta do mesmo desvio.
  const fora = { ...depois, ...novaPosicao(depois, outra) }
  const comAntena = { ...outra, em: '2026-04-10T10:02:00Z', precisaoM: 3_000 }
  expect(novaPosicao(fora, comAntena)?.ultimaPosicao).toMatchObject({ foraCorredor: true })
  // A precise reading on the route, at the same instant as the vague one, does end the deviation.
  expect(novaPosicao(fora, { ...lida, em: comAntena.em })?.ultimaPosicao).toMatchObject({ foraCorredor: false })
  // Sem o caminho das estradas, não se sabe por onde a viatura devia ir.
  const emReta = { ...depois, rota: { ...depois.rota, fonte: 'reta' as const } }
  expect(novaPosicao(emReta, outra)?.ultimaPosicao).toMatchObject({ distRotaM: null, foraCorredor: false })
})

test('a 100 km/h passa-se um ponto entre duas leituras, e a leitura de onde ninguém chega a tempo não chama a central', () => {
  const ponto = { id: 'p', lat: -22.9, lng: -43.15, raioM: 200 }
  const rota = {
    pontos: [
      [-22.9, -43.2],
      [-22.9, -43.1],
    ],
  }
  const naRua = missao({ status: 'em_rota', rota, pontos: [ponto] })
  /** A tantos metros do ponto, ao longo da estrada, e tantos segundos depois. */
  const lida = (metros: number, segundos: number, resto = {}, chegouAos = segundos) => ({
    uid: 'a',
    lat: -22.9,
    lng: -43.15 + metros / 102_430,
    em: new Date(Date.parse('2026-04-10T10:00:00Z') + chegouAos * 1000).toISOString(),
    // O relógio do telefone vai adiantado.
    lidaEm: new Date(Date.parse('2026-04-10T10:07:00Z') + segundos * 1000).toISOString(),
    precisaoM: 15,
    ...resto,
  })
  // Object.assign ignores null, so a refused reading leaves the mission as it was. The copy of
  // naRua gives each sequence a fresh start.
  const seguir = (...lidas: ReturnType<typeof lida>[]) => {
    const escolta = { ...naRua }
    for (const leitura of lidas) Object.assign(escolta, novaPosicao(escolta, leitura))
    return escolta
  }
  const passou = (...lidas: ReturnType<typeof lida>[]) => seguir(...lidas).pontosCumpridos.length
  // Both readings lie outside the 200 m circle, but the line between them crosses it: 834 m in 30
  // s is 27.8 m/s, about 100 km/h.
  expect(passou(lida(-417, 0), lida(417, 30))).toBe(1)
  // The crossing is not inferred when the first reading is vague, when 121 s separate the two,
  // when they come from different phones, or when the speed is impossible: 8,000 m in 30 s is
  // about 960 km/h.
  expect(passou(lida(-417, 0, { precisaoM: 300 }), lida(417, 30))).toBe(0)
  expect(passou(lida(-417, 0), lida(417, 121))).toBe(0)
  expect(passou(lida(-417, 0, { uid: 'b' }), lida(417, 120))).toBe(0)
  expect(passou(lida(-4_000, 0), lida(4_000, 30))).toBe(0)
  // A rede faltou por um instante, e a primeira só chegou com a segunda.
  expect(passou(lida(-417, 0, {}, 29), lida(417, 30))).toBe(1)

  const fora = (...lidas: ReturnType<typeof lida>[]) => seguir(...lidas).ultimaPosicao?.foraCorredor
  // 0.37 degree south of the route, some 41 km, which no vehicle covers in 30 s.
  const salto = { lat: -23.27 }
  expect(fora(lida(417, 0), lida(417, 30, salto))).toBe(false)
  expect(fora(lida(417, 0), lida(417, 30, salto), lida(1_200, 60))).toBe(false)
  // A single impossible jump raises nothing, but a second reading from the same far place confirms
  // it.
  expect(fora(lida(417, 0), lida(417, 30, salto), lida(417, 60, salto))).toBe(true)
  // 0.007 degree is about 780 m, reachable in 30 s at some 94 km/h, so one reading is enough.
  expect(fora(lida(417, 0), lida(417, 30, { lat: -22.907 }))).toBe(true)
  // Os relógios de dois telefones não se comparam.
  const { lidaEm } = lida(417, 120)
  // Both lidaEm are equal here although em differs by 120 s. By em the 3,340 m are an ordinary 100
  // km/h; by lidaEm they would take no time and be thrown out as a jump.
  expect(fora(lida(417, 0, { uid: 'b', lidaEm }), lida(417, 120, { lat: -22.93 }))).toBe(true)
})

test('basta um de cada viatura dizer que está bem, pela hora em que a resposta chegou', () => {
  const escolta = missao({ provaVida: { pendenteDesde: '2026-04-10T10:00:00Z' } })
  // Returns how many vehicles still owe an answer: em is the phone's hour and criadoEm the hour of
  // arrival. Bia rides in v1, the sole vehicle, so 0 means her answer counted.
  const resposta = (em: string, criadoEm: string) =>
    viaturasSemResposta(escolta, [{ tipo: 'estou_bem', uid: 'u-Bia', em, criadoEm }]).length
  expect(resposta('2026-04-10T10:03:00Z', '2026-04-10T10:03:00Z')).toBe(0)
  expect(resposta('2026-04-10T07:03:00Z', '2026-04-10T10:03:00Z')).toBe(0)
  expect(resposta('2026-04-10T09:30:00Z', '2026-04-10T09:30:00Z')).toBe(1)
  // Um telefone adiantado duas horas não responde hoje ao pedido que ainda não se fez.
  expect(resposta('2026-04-10T11:30:00Z', '2026-04-10T09:30:00Z')).toBe(1)
})

test('numa viagem de mil quilômetros, o traçado guardado ainda passa por toda curva da serra', () => {
  // Steps of 0.00045 degree are about 50 m, so 20,000 points make some 1,000 km. The first 2,000
  // swing about 800 m to each side, and the rest is a straight line that should shrink to almost
  // nothing.
  const serra = Array.from({ length: 20_000 }, (_, i): [number, number] => [
    -22 + i * 0.00045,
    -43 + (i < 2_000 ? 0.008 * Math.sin(i / 8) : 0),
  ])
  const guardada = afinarRota(serra)
  expect(guardada.length).toBeLessThan(1_500)
  const desvios = serra.map(([lat, lng]) => distanciaDaRota({ lat, lng }, guardada)!)
  // afinarRota drops points up to 100 m off its line; the margin up to 120 m covers the rounding
  // of coordinates to five decimals.
  expect(Math.max(...desvios)).toBeLessThan(120)
})

test('a liberação e a baixa se contam numa frase', () => {
  expect(textoDaLiberacao({ porNome: '', em: '', chaves: ['cnv', 'curso'], lancarAte: '2026-04-09' })).toBe(
    'Liberado em emergência por alguém do escritório — lançar a CNV e o curso de escolta na ficha até 09/04',
  )
  const baixa = { por: 'cliente', nome: 'Rui', documento: '12', assinaturaPng: '', em: '', observacao: 'ok' } as const
  expect(textoDaBaixa({ ...baixa, relatorioEnviado: false })).toEqual({
    titulo: 'Baixa dada pelo cliente — Rui',
    detalhe: 'documento 12 · ok',
  })
})

test('um endereço torto não deixa entrar nenhum dos que vieram com ele; um bem na lista começa pela série', () => {
  expect(juntarEmails(['a@b.com'], 'c@d.com; portaria')).toBe('Não é um e-mail válido: portaria')
  expect(juntarEmails(['a@b.com'], 'A@b.com c@d.com')).toEqual(['a@b.com', 'c@d.com'])
  const vencida = arma('PS-1', { marca: 'Serrana', patrimonio: 'PT7', especificacoes: { validadeCR: '2026-01-02' } })
  // The serial moves to the front and is cut from the description, the category is dropped, and
  // the reasons lose their repeated description and final full stop.
  expect(rotuloDoBem(vencida, DIA, true)).toBe(
    'nº PS-1 · Serrana (pat. PT7) — CR vencido em 02/01/2026 · já está em outra escolta',
  )
})
