/*
 * Opens, extends and moves guard posts, writing each change on the day it would be made and then
 * checking what follows from it: shifts covered, the city of the invoice and of the tax, and
 * commuting data that needs another look. Each test sets the clock it depends on, and most ids
 * come from the case name because the database is shared. The recurring question is whether a late
 * or backdated change reaches the right month.
 */
import { describe, expect, test } from 'vitest'
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import { type Dia, diasDoMes, type Mes } from '@/data/calendario/dias'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { emitirUmaFatura } from '@/faturamento/emitir/emitirFaturas'
import { lerServicosFiscais } from '@/faturamento/fiscal/lerServicosFiscais'
import { municipioDaPrestacao } from '@/faturamento/fiscal/municipioDaPrestacao'
import type { ServicosFiscais } from '@/faturamento/fiscal/tipos'
import { apurarNoServidor } from '@/faturamento/medir/gravarMedicao'
import type { Medicao } from '@/faturamento/medir/tipos'
import { contextoDaNota } from '@/faturamento/notas/contextoDaNota'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { issPeloMunicipioDoPosto } from '@/financeiro/projecao/tributos/guiasDoIss'
import { abrirCasa } from './paraTestes'

/* Um posto abre numa quinta à noite, por duas semanas; fica, e depois muda-se para o outro lado da rua. */

const { em, gravar, ler } = await abrirCasa('2026-10-05')
/**
 * The contract's first day, the base day of the 12x36 roster and the first night worked are all
 * this date, so the shifts fall on the 12th, 14th and so on up to the 30th: ten in November.
 */
const QUINTA = '2026-11-12'

await gravar('clientes/loja', { nome: 'Loja' })
await gravar('clientes/antigo', { nome: 'Antigo' })

const CONFERIR =
  '1 turno descontado tem a batida no posto de onde a pessoa veio — se ela já estava neste, conte-o em Turnos cobertos antes de fechar.'

// The columns are the day the person is assigned to the new post, the shifts covered and the
// message expected. Assigned on the 13th, the first punch still names the old post, so 9 of the 10
// count.
test.each([
  ['lotou-se-antes', '2026-11-12', 10, 'Apurado da escala e do ponto.'],
  ['lotou-se-no-dia-seguinte', '2026-11-13', 9, CONFERIR],
  ['no-mesmo-contrato', '2026-11-13', 9, CONFERIR],
])('%s: a primeira noite cobra-se, ou diz-se que falta conferir', async (id, lotadoEm, cobertos, mensagem) => {
  const [deAntes, novo] = [`${id}-antes`, `${id}-novo`]
  em('2026-10-05')
  // In the third case the old post belongs to the same client and is measured together with the
  // new one, and the first night still has to be pointed out.
  const medidos = id === 'no-mesmo-contrato' ? [deAntes, novo] : [novo]
  await gravar(`postos/${deAntes}`, { nome: 'Antigo', clienteId: medidos.includes(deAntes) ? 'loja' : 'antigo' })
  await gravar(`funcionarios/${id}`, { nome: 'Rui', cargo: 'Vigilante', admissao: '2025-01-02', status: 'Ativo' })
  const jornada = { tipoJornada: '12x36', diaBase: QUINTA, horaEntrada: '19:00', horaSaida: '07:00' }
  await gravar(`escalas/${id}`, { funcionarioId: id, postoId: deAntes, status: 'Ativo', ...jornada })
  const abrir = async () => {
    em(lotadoEm, '10:00')
    const experiencia = { vigenciaInicio: QUINTA, vigenciaFim: '2026-11-25' }
    await gravar(`contratos/${novo}`, { clienteId: 'loja', status: 'Ativo', ...experiencia })
    await gravar(`postos/${novo}`, { nome: 'Loja', clienteId: 'loja', contratoId: novo })
    // `valeDesde` dates the assignment back to Thursday even when it is written on Friday. Writes
    // are merged, so the hours and the base day of the roster stay.
    await gravar(`escalas/${id}`, { postoId: novo, valeDesde: QUINTA })
  }
  // O telefone escreve o posto em que a pessoa consta quando bate.
  const bater = async (dia: Dia) => {
    // Five minutes before the shift starts. The post is read from the assignment as it stands at
    // that moment, so a punch made before `abrir` keeps the old one.
    em(dia, '18:55')
    const { postoId } = (await ler<Lotacao>('escalas')).find(um => um.id === id)!
    const data = new Date().toISOString()
    await gravar(`pontos/${id}-${dia}`, { funcionarioId: id, postoId, tipo: 'Entrada', data, nsr: 1 })
  }
  // The whole difference between the cases is whether the post opens before or after the first
  // punch.
  if (lotadoEm === QUINTA) await abrir()
  await bater(QUINTA)
  if (lotadoEm !== QUINTA) await abrir()
  // The index starts at zero, so an odd one is an even day: the 14th to the 30th, nine punches
  // after Thursday's.
  for (const dia of diasDoMes('2026-11').filter((dia, i) => dia > QUINTA && i % 2)) await bater(dia)

  em('2026-11-24')
  // The contract was to end on the 25th. Clearing the end date the day before keeps the shifts of
  // the 26th, 28th and 30th in the count; without it only seven would fall inside the contract.
  await gravar(`contratos/${novo}`, { vigenciaFim: '' })
  em('2026-12-02')
  const pedido = { contratoId: novo, competencia: '2026-11', postos: medidos.map(postoId => ({ postoId })) }
  const medida = await apurarNoServidor(pedido as Medicao)
  // When two posts are measured the comparison covers both, and only the new one matters here.
  const doNovo = medida.comparacao.filter(({ postoId }) => postoId === novo)
  expect(doNovo).toMatchObject([{ turnosPrevistos: 10, turnosCobertos: cobertos }])
  expect(medida.mensagem).toContain(mensagem)
})

describe('o outro lado da rua já é de outra cidade', () => {
  const cidade = (ibge: string, nome: string) => ({ ibge, nome, uf: 'RJ', issPct: 5 })
  const config = {
    municipios: [cidade('3303302', 'Niterói'), cidade('3304904', 'São Gonçalo')],
    servicos: [{ id: 's', nome: 'Vigilância', itemLc116: '11.02' }],
  } as unknown as ServicosFiscais

  // Once one of two posts has moved, December has no single city, and the expected value is empty.
  test.each([
    ['um posto só', ['loja'], { '2026-11': 'Niterói/RJ', '2026-12': 'São Gonçalo/RJ' }],
    ['com outro, que ficou', ['loja', 'deposito'], { '2026-11': 'Niterói/RJ', '2026-12': '' }],
  ])('%s: a nota de cada mês é da cidade em que se trabalhou', async (_, ids, esperadas) => {
    em('2026-11-12')
    const niteroi = { municipio: 'Niterói', uf: 'RJ' }
    // These addresses stay on Niterói in the contract even after the post moves, so December can
    // only come out as São Gonçalo from the post itself.
    const locais = ids.map(postoId => ({ postoId, postoNome: postoId, logradouro: '', cidade: 'Niterói', uf: 'RJ' }))
    const doContrato = { clienteId: 'loja', status: 'Ativo', vigenciaInicio: QUINTA, fiscal: { servicoId: 's' } }
    await gravar('contratos/k', { ...doContrato, enderecos: locais })
    for (const id of ids)
      await gravar(`postos/${id}`, { nome: id, clienteId: 'loja', contratoId: 'k', ...niteroi, valeDesde: 'sempre' })
    em('2026-12-10')
    // The move happens on the 10th, yet the December invoice is expected to name the new city
    // alone when this is the only post.
    await gravar('postos/loja', { municipio: 'São Gonçalo', uf: 'RJ', valeDesde: '2026-12-10' })
    // Both months are worked out after the move, so November has to come from where the post was
    // then, not from where it is now.
    em('2027-01-05')
    const listas = {
      contratos: await ler<Contrato>('contratos'),
      empresas: await ler<Empresa>('empresas'),
      clientes: await ler<Cliente>('clientes'),
      postos: await ler<Posto>('postos'),
      ...{ config, hoje: '2027-01-05' },
    }
    const daNota = (competencia: Mes) => {
      const fatura = { id: 'f', status: 'Emitida', contratoId: 'k', clienteId: 'loja', competencia, valorCentavos: 1 }
      return municipioDaPrestacao({ ...contextoDaNota(fatura as Fatura, listas), servico: null }).lido
    }
    const meses = Object.keys(esperadas)
    expect(Object.fromEntries(meses.map(mes => [mes, daNota(mes)]))).toEqual(esperadas)
    // A guia do imposto vai à mesma cidade.
    const issDa = issPeloMunicipioDoPosto({ ...listas, config })
    const guias = meses.map(
      competencia => issDa({ contratoId: 'k', clienteId: 'loja', competencia } as Fatura)?.nome ?? '',
    )
    // The tax guide gives the bare city name, so the state is cut from the expected value. A month
    // without a single city gives no guide, which the fallback turns into an empty string.
    expect(guias).toEqual(Object.values(esperadas).map(cidade => cidade.replace('/RJ', '')))
  })
})

test('o segundo local, noutra cidade, abre em dezembro: novembro, que só se fatura depois, é todo da primeira', async () => {
  const municipios = [
    { ibge: '3303302', nome: 'Niterói', uf: 'RJ', issPct: 5 },
    { ibge: '3304904', nome: 'São Gonçalo', uf: 'RJ', issPct: 2 },
  ]
  em('2026-11-02')
  await gravar('config/servicos_fiscais', { municipios })
  await gravar('config/faturamento', { auditoria: { ligada: false } })
  await gravar('empresas/e', { nome: 'Sul', cnpj: '11.222.333/0001-81', regimeTributario: 'presumido' })
  await gravar('clientes/escola', { nome: 'Escola' })
  await gravar('contratos/escola', {
    ...{ clienteId: 'escola', empresaId: 'e', status: 'Ativo', vigenciaInicio: '2026-11-01', diaVencimento: 20 },
    ...{ valorMensalCentavos: 10_000_00, fiscal: { servicoId: 'vigilancia' } },
    retencoes: { issRetido: true, issPct: 5 },
  })
  // The id uses the length of the name, which gives `escola-7` and `escola-11`. `criadoEm` follows
  // the test clock, so the first post dates from 2 November and the second from 3 December.
  const abrir = (municipio: string) =>
    gravar(`postos/escola-${municipio.length}`, {
      ...{ nome: municipio, clienteId: 'escola', contratoId: 'escola', municipio, uf: 'RJ', criadoEm: new Date() },
    })
  await abrir('Niterói')
  em('2026-12-03')
  await abrir('São Gonçalo')
  // November is billed on the same day the second post opens, when both posts already exist.
  const { faturaId } = await emitirUmaFatura({ tipo: 'contrato', contratoId: 'escola', competencia: '2026-11' })
  const fatura = (await ler<Fatura>('faturas')).find(({ id }) => id === faturaId)!
  // 5% of 10,000.00 is 500.00; São Gonçalo's 2% would have given 200.00.
  expect(fatura.retencoes?.itens).toMatchObject([{ id: 'iss', valorCentavos: 500_00 }])
  const listas = {
    contratos: await ler<Contrato>('contratos'),
    empresas: await ler<Empresa>('empresas'),
    clientes: await ler<Cliente>('clientes'),
    postos: await ler<Posto>('postos'),
    ...{ config: lerServicosFiscais({ municipios }), hoje: '2026-12-03' },
  }
  expect(municipioDaPrestacao({ ...contextoDaNota(fatura, listas), servico: null }).lido).toBe('Niterói/RJ')
  const guia = issPeloMunicipioDoPosto(listas)
  // In December the posts are in two cities, so no single guide can be named.
  expect(['2026-11', '2026-12'].map(competencia => guia({ ...fatura, competencia })?.nome)).toEqual([
    'Niterói',
    undefined,
  ])
})

const TRACADA = { rotaResumo: 'Ônibus 483', rotaDestino: 'Loja' }
const A_MAO = { trechos: [{ id: 't', descricao: '483', tarifaCentavos: 500, viagensDia: 2 }] }
// The post starts at latitude -22.9. A change of 0.0002 degrees is about 22 metres, and one of
// 0.03 degrees is more than 3 kilometres. The far move is tried with a traced route and with fares
// typed by hand, and both have to be flagged.
test.each([
  ['atravessa-a-rua', -22.9002, TRACADA, false],
  ['vai-para-outro-bairro', -22.93, TRACADA, true],
  ['vai-para-outro-bairro-a-mao', -22.93, A_MAO, true],
])(
  'o posto que %s: a condução de quem lá trabalha tem de se rever?',
  async (id, lat, valeTransporte, desatualizada) => {
    const cerca = { lng: -43.1, raioM: 100, bloquearFora: true }
    await gravar(`postos/${id}`, { nome: 'Loja', clienteId: 'loja', geo: { ...cerca, lat: -22.9 } })
    await gravar(`escalas/${id}`, { funcionarioId: id, postoId: id, status: 'Ativo' })
    await gravar(`funcionarios/${id}`, { nome: 'Rui', valeTransporte })
    // This second write is the move. It comes after the commuting data is saved, so that there is
    // something to go out of date, and `gravar` waits for the triggers before the record is read.
    await gravar(`postos/${id}`, { nome: 'Loja nova', geo: { ...cerca, lat } })
    const ficha = (await ler<Funcionario>('funcionarios')).find(um => um.id === id)
    // A record that was never flagged may lack the field, and the double negation turns that into
    // false.
    expect(!!ficha?.valeTransporte?.rotaDesatualizada).toBe(desatualizada)
  },
)
