/*
 * Pins the fleet's rules on a car's state, what may be recorded on it, its deadlines, the pairing
 * of withdrawals and returns, who confirms, km corrections and the contract of a posto. Cars and
 * settings are built from partial data through lerVeiculo and lerConfigDaFrota, so a case names
 * only the fields that matter to it. The clock is frozen because some phrases depend on today.
 * Many expectations are whole sentences, so a change of wording breaks them too.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { Vistoria } from '../tipos'
import {
  contratoPeloPosto,
  estadoDoVeiculo,
  momentoCurto,
  oQueFaltaNosPrazos,
  parearRetiradasEDevolucoes,
  podeRegistrarVistoria,
  quemConfirmaAVistoria,
  quemFazAMensal,
  rotuloDaConfirmacao,
  situacaoDaMensal,
  validarCorrecaoDeKm,
  vencimentosDoVeiculo,
  vencimentosParaAvisar,
} from './frota'
import { lerConfigDaFrota, lerVeiculo } from './veiculo'

// 15:00 UTC is noon in São Paulo on the same day. Phrases such as "desde 08h05" leave out the date
// only because the event falls on this day.
beforeEach(() => vi.useFakeTimers({ now: new Date('2026-06-10T15:00:00Z') }))
afterEach(() => vi.useRealTimers())

/**
 * Goes through the real reader, so fields left out get the values that reader gives to missing
 * data.
 */
const carro = (dados: object = {}) => lerVeiculo({ placa: 'ABC1D23', ...dados }, 'carro-1')
/**
 * A Retirada as the last vistoria is what makes the car count as in use. 11:05 UTC shows as 08h05
 * in the messages.
 */
const comAna = {
  ultimaVistoria: {
    id: 'r1',
    em: '2026-06-09T11:05:00Z',
    tipo: 'Retirada',
    km: 500,
    motoristaUid: 'ana',
    motoristaNome: 'Ana',
  },
}
/** No telefone do posto, a conta "ana" é de todos. */
const pelaPortaria = { ultimaVistoria: { ...comAna.ultimaVistoria, motoristaNome: 'Caio', funcionarioId: 'f1' } }
/**
 * An open maintenance stops a withdrawal; the one below has only a warning, which lets the car go
 * out with a notice.
 */
const naOficina = { manutencao: { abertas: 1, avisos: 0, desde: '2026-06-10T11:05:00Z', motivo: 'Freio' } }
const comDefeito = { manutencao: { abertas: 0, avisos: 1, desde: '', motivo: 'Farol' } }

it('o carro está com quem o retirou por último', () => {
  expect(estadoDoVeiculo(carro(comAna))).toMatchObject({ estado: 'em-uso', comUid: 'ana', km: 500, retiradaId: 'r1' })
  // Being inactive wins over the open withdrawal, and toEqual makes sure no trace of the driver is
  // left in the answer.
  expect(estadoDoVeiculo(carro({ ...comAna, situacao: 'inativo' }))).toEqual({ estado: 'inativo' })
  expect(estadoDoVeiculo(carro())).toEqual({ estado: 'disponivel' })
  // Today shows only the hour, another day adds the date, and an unreadable instant gives an empty
  // text instead of an error.
  expect([momentoCurto('2026-06-10T11:05:00Z'), momentoCurto('2026-06-09T11:05:00Z'), momentoCurto('x')]).toEqual([
    '08h05',
    '09/06 08h05',
    '',
  ])
})

describe('o que se pode registrar agora', () => {
  // Columns: type of vistoria, data of the car, uid of who records, whether it is accepted, and
  // the phrase. In the pelaPortaria rows the uid equals that of the withdrawal, yet the phrase
  // names Caio and does not say "você", because the account alone does not identify the person.
  it.each([
    ['Mensal', { situacao: 'inativo' }, 'ana', false, 'Este carro está fora de uso no cadastro da frota.'],
    // A oficina fala antes do uso, e não segura a devolução.
    [
      'Retirada',
      { ...comAna, ...naOficina },
      'bia',
      false,
      'Este carro está EM MANUTENÇÃO desde 08h05 (Freio). Ele só sai depois que quem cuida da frota der a baixa da manutenção.',
    ],
    ['Devolução', { ...comAna, ...naOficina }, 'ana', true, ''],
    [
      'Mensal',
      comAna,
      'ana',
      true,
      'Este carro está em uso com você. A vistoria mensal não muda isso: ele continua em uso.',
    ],
    [
      'Retirada',
      comAna,
      'ana',
      false,
      'Você já está com este carro. Registre a DEVOLUÇÃO dele antes de uma nova retirada.',
    ],
    [
      'Retirada',
      comAna,
      'bia',
      false,
      'Este carro está EM USO com Ana desde 09/06 08h05. Ele precisa ser devolvido antes de outra retirada.',
    ],
    [
      'Retirada',
      comDefeito,
      'bia',
      true,
      'Há um defeito avisado neste carro: Farol. Confira antes de sair — o carro pode rodar, segundo quem avisou.',
    ],
    [
      'Devolução',
      {},
      'bia',
      false,
      'Este carro está DISPONÍVEL — ninguém retirou. Para usar o carro, registre uma RETIRADA.',
    ],
    [
      'Devolução',
      comAna,
      'bia',
      true,
      'Este carro foi retirado por Ana. Você vai registrar a devolução no lugar dele — o seu nome fica no registro.',
    ],
    [
      'Retirada',
      pelaPortaria,
      'ana',
      false,
      'Este carro está EM USO com Caio desde 09/06 08h05. Ele precisa ser devolvido antes de outra retirada.',
    ],
    [
      'Mensal',
      pelaPortaria,
      'ana',
      true,
      'Este carro está em uso com Caio. A vistoria mensal não muda isso: ele continua em uso.',
    ],
    // Pode ser o próprio Caio.
    ['Devolução', pelaPortaria, 'ana', true, ''],
  ] as const)('%s %j por %s', (tipo, dados, uid, ok, frase) => {
    const resposta = podeRegistrarVistoria(tipo, carro(dados), uid)
    // The phrase changes field with the outcome: `aviso` when accepted, `motivo` when refused. An
    // accepted case with nothing to say still carries an empty `aviso`.
    expect(resposta).toEqual(ok ? { ok, aviso: frase } : { ok, motivo: frase })
  })
})

// With the default settings the interval is 30 days. 01:00 UTC on 10 May is 9 May locally, so the
// deadline is 8 June, two days before the 10th. Without a mensal, the count starts at criadoEm: 10
// June leads to 10 July.
it.each([
  [{ criadoEm: '2026-06-10' }, 'em-dia', 'A primeira vistoria mensal deste carro vence em 10/07/2026.'],
  [{}, 'vence-hoje', 'Este carro ainda não tem vistoria mensal — faça a primeira hoje.'],
  // 01h em UTC ainda é a véspera em São Paulo.
  [
    { ultimaMensal: { id: 'm', em: '2026-05-10T01:00:00Z' } },
    'atrasada',
    'A vistoria mensal venceu em 08/06/2026 — está atrasada há 2 dias.',
  ],
  [
    { ultimaMensal: { id: 'm', em: '2026-05-14T15:00:00Z' } },
    'vence-logo',
    'Faltam 3 dias para a vistoria mensal (vence em 13/06/2026).',
  ],
])('a mensal de %j está %s', (dados, estado, texto) => {
  expect(situacaoDaMensal(carro(dados), '2026-06-10', lerConfigDaFrota(null).mensal)).toMatchObject({ estado, texto })
})

// The order is expired, close, without data, up to date. For the oil, 40,000 + 10,000 gives
// 50,000, which 50,100 passes by 100. The pneus count by km but have only a date for the last
// service, so no deadline can be worked out. The licenciamento was not given at all and still
// appears.
it('os prazos do carro vêm do mais urgente ao mais folgado, e o que não tem data não some', () => {
  const { documentacao, kmAtual } = carro({
    kmAtual: 50_100,
    documentos: { ipva: { vence: '2026-06-10' }, seguro: { vence: '2027-01-01' } },
    programados: {
      oleo: { cadaKm: 10_000, ultimoKm: 40_000 },
      revisao: { cadaMeses: 12, ultimoEm: '2025-06-15' },
      pneus: { cadaKm: 40_000, ultimoEm: '2026-01-01' },
    },
  })
  const prazos = vencimentosDoVeiculo(documentacao, kmAtual, '2026-06-10')
  expect(prazos.map(({ tipo, situacao, texto }) => [tipo, situacao, texto])).toEqual([
    ['oleo', 'vencido', 'venceu aos 50.000 km (passou 100 km)'],
    ['ipva', 'vence-logo', 'vence hoje'],
    ['revisao', 'vence-logo', 'vence em 15/06/2026'],
    ['licenciamento', 'sem-dado', 'sem a data no cadastro'],
    ['pneus', 'sem-dado', 'sem a última no cadastro'],
    ['seguro', 'em-dia', 'vence em 01/01/2027'],
  ])
  // Only the count is pinned: three of the six deadlines call for a warning.
  expect(vencimentosParaAvisar(prazos)).toHaveLength(3)
})

// The last service at 150,000 km is far above the 200 on the panel, so the km cannot be counted. A
// date rule still speaks: once past, the result is 'vencido'; while in the future it stays
// 'sem-dado', as the km side remains unknown. In the last row 900 is only slightly ahead and is
// accepted: 900 + 10,000 gives 10,900, and 10,700 remain.
it.each([
  // Com o painel trocado, a troca de óleo só voltaria a vencer 160 mil km depois.
  [{}, 'sem-dado', 'a última foi aos 150.000 km, e o carro está com 200 km'],
  [{ cadaMeses: 12, ultimoEm: '2026-05-10' }, 'sem-dado', expect.stringMatching(/^vence em 10\/05\/2027 · a última/)],
  [{ cadaMeses: 12, ultimoEm: '2025-05-10' }, 'vencido', expect.stringMatching(/^venceu em 10\/05\/2026 · a última/)],
  // A oficina leu o painel depois da última vistoria.
  [{ ultimoKm: 900 }, 'em-dia', 'vence aos 10.900 km (restam 10.700 km)'],
])('o serviço que se fez noutro painel não conta os km dele: %j', (dados, situacao, texto) => {
  const { documentacao } = carro({ programados: { oleo: { cadaKm: 10_000, ultimoKm: 150_000, ...dados } } })
  const prazos = vencimentosDoVeiculo(documentacao, 200, '2026-06-10')
  // Looked up by type because the list also brings the deadlines this car has no data for.
  expect(prazos.find(({ tipo }) => tipo === 'oleo')).toMatchObject({ situacao, texto })
})

it('o que falta no cadastro diz-se, em vez de passar por em dia', () => {
  const { documentacao, kmAtual } = carro({
    documentos: { ipva: { vence: '2027-01-01' } },
    programados: { pneus: { cadaKm: 40_000, ultimoEm: '2026-01-01' } },
  })
  // Items lacking the same thing share one sentence. The IPVA has its date and stays out.
  expect(oQueFaltaNosPrazos(vencimentosDoVeiculo(documentacao, kmAtual, '2026-06-10'))).toEqual([
    'Licenciamento e Seguro: sem a data no cadastro',
    'Pneus: sem a última no cadastro',
  ])
})

describe('os pares de retirada e devolução', () => {
  // All the links start as null, so `mudancas` shows exactly what the pairing had to write.
  const nada = { retiradaId: null, devolucaoId: null, foraDeOrdem: null, retiradaAbertaId: null }
  // The digit of the id is also the day: 'v4' happened on 2026-06-04. Ids used here therefore need
  // a single digit.
  const feita = (id: string, tipo: Vistoria['tipo'], par = {}) => ({
    id,
    tipo,
    em: `2026-06-0${id.slice(1)}`,
    ...nada,
    ...par,
  })

  it('a devolução fecha a última retirada; a esquecida fica aberta', () => {
    // Deliberately out of time order, so the pairing cannot rely on how the list arrives.
    const lista = [
      feita('v4', 'Devolução'),
      feita('v2', 'Retirada'),
      feita('v3', 'Retirada'),
      feita('v5', 'Mensal'),
      feita('v1', 'Devolução'),
    ]
    const { mudancas, ultima, ultimaMensal } = parearRetiradasEDevolucoes(lista)
    // In time order, v1 returns a car nobody had taken, v3 is taken while v2 is open, and v4
    // closes v3, the latest. v2 stays open without a change of its own, and v5 takes no part in
    // the pairs.
    expect(mudancas).toEqual({
      v1: { foraDeOrdem: 'devolucao-sem-retirada' },
      v3: { foraDeOrdem: 'retirada-com-carro-em-uso', retiradaAbertaId: 'v2', devolucaoId: 'v4' },
      v4: { retiradaId: 'v3' },
    })
    // The Mensal is newer than v4 but is kept separately, so it does not become the last movement
    // of the car.
    expect([ultima?.id, ultimaMensal?.id]).toEqual(['v4', 'v5'])
    const prontas = lista.map(vistoria => ({ ...vistoria, ...mudancas[vistoria.id] }))
    // Applying the changes and pairing again must produce none; otherwise each run would write
    // once more.
    expect(parearRetiradasEDevolucoes(prontas).mudancas).toEqual({})
  })

  it('numa história cortada, da primeira nada se conclui', () => {
    // v1 points to a withdrawal that the list does not contain. With `janelaCortada`, that link is
    // kept and v1 is not marked as a return without withdrawal.
    const lista = [feita('v1', 'Devolução', { retiradaId: 'v0' }), feita('v2', 'Retirada')]
    expect(parearRetiradasEDevolucoes(lista, { janelaCortada: true }).mudancas).toEqual({})
  })
})

it('quem confirma e quem faz a mensal: o carro manda, depois a empresa, depois o papel', () => {
  const config = lerConfigDaFrota({ recebedoresUids: ['caio'], recebedores: [{ uid: 'caio', nome: 'Caio' }] })
  // Only the uid is given, without a name, hence the generic 'pessoa designada' below.
  const proprio = carro({ recebedoresUids: ['davi'] })
  expect(quemConfirmaAVistoria(proprio, config)).toEqual({
    origem: 'veiculo',
    uids: ['davi'],
    nomes: ['pessoa designada'],
  })
  expect(quemConfirmaAVistoria(carro(), config)).toEqual({ origem: 'empresa', uids: ['caio'], nomes: ['Caio'] })
  // With nobody designated on the car or in the settings, confirmation falls to the role, whereas
  // the mensal further down ends in 'ninguem'.
  expect(quemConfirmaAVistoria(carro(), lerConfigDaFrota(null)).origem).toBe('papel')
  expect(quemFazAMensal(proprio, config)).toMatchObject({ origem: 'frota', uids: ['davi'] })
  expect(quemFazAMensal(null, lerConfigDaFrota(null)).origem).toBe('ninguem')
})

// Columns: the vistoria, whether the viewer may confirm, the names of who may, then text and
// detail. The viewer is 'ana', so a row with motoristaUid 'ana' is one she recorded herself.
it.each([
  [{ status: 'Aprovada', confirmacaoPropria: true }, false, [], 'Confirmada', 'por quem registrou (baixa própria)'],
  [{ status: 'Reprovada', aprovadorNome: 'Caio' }, false, [], 'Não confirmada', 'recusada por Caio'],
  [{ motoristaUid: 'ana' }, true, [], 'Confirmar agora', 'você é responsável — fica marcado como baixa própria'],
  [
    { motoristaUid: 'ana' },
    false,
    ['Caio', 'Davi'],
    'Falta outra pessoa confirmar',
    'você registrou; confirma Caio ou Davi',
  ],
  [{}, false, [], 'Aguardando confirmação', 'de quem cuida da frota'],
] as const)('a confirmação de %j', (vistoria, pode, quem, texto, detalhe) => {
  // The rows are laid over a pending vistoria by someone else, which is the plain case of the last
  // row.
  const pendente = { status: 'Pendente', motoristaUid: 'bia', aprovadorNome: null, confirmacaoPropria: false } as const
  expect(rotuloDaConfirmacao({ ...pendente, ...vistoria }, 'ana', pode, quem)).toMatchObject({ texto, detalhe })
})

// The dot in "12.000" is refused rather than read as a thousands separator. " 12500 " is trimmed
// and then equals the current km. " painel " has only 6 letters once trimmed, short of 12, and 501
// is one over the maximum.
it.each([
  [{ km: '12.000', motivo: 'Painel trocado ontem' }, 'Escreva o km do painel em número inteiro (sem vírgula).'],
  [{ km: 10_000_000, motivo: 'Painel trocado ontem' }, 'Escreva o km do painel em número inteiro (sem vírgula).'],
  [{ km: ' 12500 ', motivo: 'Painel trocado ontem' }, 'O carro já está com 12.500 km — nada a corrigir.'],
  [
    { km: 0, motivo: ' painel ' },
    'Explique o motivo da correção (pelo menos 12 letras): ele fica no histórico do carro.',
  ],
  [{ km: 0, motivo: 'x'.repeat(501) }, 'O motivo passou de 500 letras.'],
])('a correção %j é recusada', (pedido, erro) => {
  expect(validarCorrecaoDeKm(12_500, pedido)).toEqual({ ok: false, erro })
  // Zero is a valid reading, even as text, so it must not be taken for a missing value. The reason
  // comes back trimmed.
  expect(validarCorrecaoDeKm(12_500, { km: '0', motivo: ' Painel trocado ' })).toEqual({
    ok: true,
    km: 0,
    motivo: 'Painel trocado',
  })
})

// The contract that names the posto wins even though it belongs to another client, c9. Without
// such a contract, the client's own serves only if exactly one is active: an 'Encerrado' does not
// count, and two active ones give null instead of a guess.
it('o contrato do posto: o que o cita, ou o único ativo do cliente', () => {
  const contrato = (id: string, clienteId: string, resto = {}) => ({ id, numero: `n-${id}`, clienteId, ...resto })
  const posto = { id: 'p1', clienteId: 'c1' }
  const citado = contrato('a', 'c9', { enderecos: [{ postoId: 'p1' }] })
  expect(contratoPeloPosto(posto, [contrato('b', 'c1'), citado])).toEqual({ id: 'a', numero: 'n-a', por: 'posto' })
  const encerrado = contrato('c', 'c1', { status: 'Encerrado' as const })
  expect(contratoPeloPosto(posto, [contrato('b', 'c1'), encerrado])?.por).toBe('cliente')
  expect(contratoPeloPosto(posto, [contrato('b', 'c1'), contrato('d', 'c1')])).toBeNull()
})
