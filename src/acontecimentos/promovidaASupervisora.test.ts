/*
 * Promotes two people from 12 November, one on the day itself and one two weeks late, and checks
 * that the agenda, the measurement and the payroll cut the month at the same point. The records
 * written at the top are shared by tests that depend on their order: the first promotes and moves
 * the clock to December, the second looks at the result through a restricted profile, and the
 * third keeps moving the first person's promotion date before undoing it. Changes go through the
 * saving code, and the server's triggers have to finish before the derived records are read.
 */
import { expect, test } from 'vitest'
import { autorDaMudanca } from '@/cadastro/contrato/autorDaMudanca'
import { registrarMudancaDeContrato, trocarDataDaMudanca } from '@/cadastro/contrato/registrarMudanca'
import { mudancaPorDesfazer } from '@/cadastro/ficha/desfazerMudanca'
import { gravarPartes } from '@/cadastro/ficha/salvarFicha'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { comOsTurnos, criarQuadro, SEM_TURNOS } from '@/escalas/agenda/quadro'
import { salvarEdicao } from '@/escalas/lotar/salvarEdicao'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import { comOsPostosDela, diasDaEscala } from '@/escalas/valendo/diasDaEscala'
import { apurarMedicao } from '@/faturamento/medir/apurarMedicao'
import { atorDoPerfil } from '@/sessao/permissoes/alcance'
import { soOAlcance } from '@/sessao/permissoes/limites'
import { abrirCasa } from './paraTestes'

/*
 * Promovida a supervisora no dia 12: outro cargo, outro salário, sem periculosidade, e a base da empresa no lugar da portaria. Até à
 * véspera, era vigilante, e o lugar dela não estava vazio.
 */

const { em, gravar, ler, folha, servidor } = await abrirCasa('2026-11-02', 'Admin')
const DIA = '2026-11-12'
const CONFIG = { feriadosExtras: [], feriadosLocais: [], localPadrao: null }
const DIAS = diasDoMes('2026-11')
/**
 * Stands for the 5x2 calendar, 0 and 6 being Sunday and Saturday. Up to 2026-11-11 it gives the
 * 2nd to the 6th and the 9th to the 11th: eight dates, the Monday holiday among them.
 */
const uteisAte = (ultimo: Dia) => DIAS.filter(dia => dia <= ultimo && ![0, 6].includes(diaDaSemana(dia)))
const FERIADO = '2026-11-02'
/** O dia em que se digita a promoção de cada uma. */
const QUANDO = { noDia: DIA, tarde: '2026-11-26' }

await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
// Todos os dias: no feriado em que a escola abre, a portaria também pede gente.
const vigilantes = { id: 'v', funcao: 'Vigilante', quantidade: 3, escala: '5x2', todosOsDias: true }
await gravar('postos/portaria', { nome: 'Portaria', clienteId: 'escola', previstos: [vigilantes] })
await gravar('postos/base', { nome: 'Base', clienteId: 'a-propria' })
// 'fica' is not promoted and stays at the portaria. A person and their first escala share one id,
// so daPessoa can fetch both with it.
for (const id of [...Object.keys(QUANDO), 'fica']) {
  const contrato = { cargo: 'Vigilante', salarioCentavos: 2000_00, adicionalPericulosidade: true }
  await gravar(`funcionarios/${id}`, {
    nome: id,
    status: 'Ativo',
    empresaId: 'e1',
    admissao: '2025-07-01',
    ...contrato,
  })
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
  await gravar(`escalas/${id}`, { funcionarioId: id, postoId: 'portaria', status: 'Ativo', ...jornada })
}

const daPessoa = async <T>(colecao: string, id: string) => (await ler<T>(colecao)).find(um => um.id === id)!

/** Como quem salva a ficha, e depois a passa ao outro posto. */
async function promover(id: string) {
  // Read before anything is saved: this earlier state is the base of the change, the aoAbrir of
  // the save and the person handed to salvarEdicao.
  const guardada = await daPessoa<Funcionario>('funcionarios', id)
  const novo = { cargo: 'Supervisora', salarioCentavos: 4000_00 }
  const pedido = { motivo: 'promocao', aPartirDe: DIA, novo }
  const mudanca = registrarMudancaDeContrato(guardada, pedido, autorDaMudanca(), hoje())
  if (!mudanca.ok) throw new Error(mudanca.erro)
  const ficha = { ...novo, adicionalPericulosidade: false, vigenciasContratuais: mudanca.lista }
  const partes = { lotacao: null, foto: null }
  // Saves the contract part alone, dated from the 12th even when typed on the 26th. Failures come
  // back in falhas, so the list is checked before the move to the other posto.
  const salva = await gravarPartes({ id, aoAbrir: guardada, ficha, desde: { contrato: DIA }, ...partes })
  expect(salva.falhas).toEqual([])
  const aberta = await daPessoa<Lotacao>('escalas', id)
  const base = await daPessoa<Posto>('postos', 'base')
  const cadastros = { postoDe: () => base, pessoaDe: () => guardada }
  const form = { ...aberta, postoId: 'base' } as Parameters<typeof salvarEdicao>[0]['form']
  await salvarEdicao({ aberta, form, aPartirDe: DIA, hoje: hoje(), cadastros })
  // registros reads funcionarios_quadro, which nothing here writes directly, so the triggers must
  // be done before anyone reads it.
  await servidor.gatilhos.esperar()
}

async function registros() {
  // Quem escala lê o quadro, e não o contrato.
  const [postos, escalas, funcionarios] = await Promise.all([
    ler<Posto>('postos'),
    ler<Lotacao>('escalas'),
    ler<Funcionario>('funcionarios_quadro'),
  ])
  return { postos, escalas, funcionarios, ocorrencias: [], ferias: [], config: CONFIG, dias: DIAS }
}

test('quando quer que se digite, a agenda, a medição e a folha contam os mesmos dias de vigilante', async () => {
  for (const [id, dia] of Object.entries(QUANDO)) {
    // The clock moves first, because promover takes the typing date from hoje().
    em(dia)
    await promover(id)
  }
  em('2026-12-02')
  const lidos = await registros()
  const linhas = criarQuadro(lidos)(comOsTurnos(SEM_TURNOS, await ler<Turno>('turnos')))
  const naPortaria = linhas.find(({ posto }) => posto.id === 'portaria')!.celulas
  const fichas = await ler<Funcionario>('funcionarios')
  const { comparacao } = apurarMedicao(
    { competencia: '2026-11', postos: [{ postoId: 'portaria' }] },
    {
      ...lidos,
      lotacoes: lidos.escalas,
      fichaDe: id => fichas.find(ficha => ficha.id === id),
      feriados: CONFIG,
      pontos: [],
    },
  )
  const medidos = comparacao.flatMap(({ turnos }) => turnos)
  const { pessoas } = await folha('2026-11', 'e1')
  const ate = uteisAte('2026-11-11')
  for (const id of Object.keys(QUANDO)) {
    const { r } = pessoas.find(({ func }) => func.id === id)!
    // Eleven of 30 days as a guard: 2000.00 × 11/30 + 4000.00 × 19/30 = 3266.67, and the premium
    // of 600.00 a month × 11/30 = 220.00. The agenda leaves the holiday out and has seven dates;
    // the measurement counts it and has eight.
    expect({
      agenda: naPortaria.filter(celula => celula.pessoas.some(um => um.funcionarioId === id)).map(({ data }) => data),
      medicao: medidos.filter(({ escaladoId }) => escaladoId === id).map(({ data }) => data),
      folha: [r.salarioBase, r.periculosidade],
    }).toEqual({ agenda: ate.filter(dia => dia !== FERIADO), medicao: ate, folha: [3266_67, 220_00] })
  }
})

test('no telefone, quem só cuida da escola não passa por estar de folga na base', async () => {
  // The first key, noDia, was promoted by the test above; run alone, this one would find nobody
  // moved.
  const [funcionarioId] = Object.keys(QUANDO) as [string]
  const permissoes = { clientesPermitidos: ['escola'] }
  const perfil = { uid: 'u', nome: 'Ana', role: 'Operacional', ativo: true, funcionarioId, permissoes } as const
  const { postos, escalas, funcionarios, ...resto } = await registros()
  const ficha = funcionarios.find(({ id }) => id === funcionarioId)!
  const lotacoes = escalas.filter(lotacao => lotacao.funcionarioId === funcionarioId)
  const lidos = soOAlcance(atorDoPerfil('alfa', perfil, [], null))('postos', postos)
  expect(lidos.map(({ id }) => id)).toEqual(['portaria'])
  const dela = { lotacoes, turnos: [] }
  // The base belongs to a client outside the profile, so it is missing from lidos; her own
  // lotações are what let the 12th show 'Base'. The 14th is a Saturday, a real day off, and gives
  // an empty posto.
  const dias = diasDaEscala({ ...resto, ...dela, ficha, postos: comOsPostosDela(lidos, dela) })
  const onde = (dia: Dia) => dias.find(um => um.dia === dia)!.posto
  expect(['2026-11-11', DIA, '2026-11-14'].map(onde)).toEqual(['Portaria', 'Base', ''])
})

test('a promoção que muda de data, ou se desfaz, leva a periculosidade', async () => {
  const [id] = Object.keys(QUANDO) as [string]
  const paga = async () => {
    const { r } = (await folha('2026-11', 'e1')).pessoas.find(({ func }) => func.id === id)!
    return [r.salarioBase, r.periculosidade]
  }
  const passaA = (dia: Dia) => (guardada: Funcionario) => {
    const troca = trocarDataDaMudanca(guardada, dia, null, hoje())
    if (!troca.ok) throw new Error(troca.erro)
    return { vigenciasContratuais: troca.lista }
  }
  // Reads the ficha again on each call, so a change builds on the previous one. With esperar
  // false, the next write may arrive while triggers are still running.
  const gravarNaFicha = async (mudar: (guardada: Funcionario) => object, esperar = true) => {
    const guardada = await daPessoa<Funcionario>('funcionarios', id)
    await gravarEdicao('funcionarios', id, { ...guardada }, mudar(guardada))
    if (esperar) await servidor.gatilhos.esperar()
  }
  // The second value counts the guard days before the new date. Nine give 4000.00 − 600.00 =
  // 3400.00 and a premium of 180.00; twenty give 2666.67 and 400.00.
  for (const [dia, deVigilante] of [
    ['2026-11-10', 9],
    ['2026-11-21', 20],
  ] as const) {
    await gravarNaFicha(passaA('2026-11-16'), false)
    await gravarNaFicha(passaA(dia))
    expect(await paga()).toEqual([4000_00 - Math.round((2000_00 * deVigilante) / 30), 20_00 * deVigilante])
  }
  // O vale que mudou nesse mês não foi com a promoção, nem o almoço que deixou de bater no mesmo dia.
  const outros = { usaVT: true, almocoAutomatico: true }
  // Dated the 21st, where the loop left the promotion, so the date alone cannot tell these fields
  // from the promoted ones.
  await gravarNaFicha(() => ({ ...outros, valeDesde: '2026-11-21' }))
  const anteriores = async (campos: object) =>
    (await daPessoa<Funcionario>('funcionarios', id)).anteriores?.filter(({ campo }) => campo in campos)
  const deAntes = await anteriores(outros)
  await gravarNaFicha(passaA('2026-10-21'))
  expect(await paga()).toEqual([4000_00, 0])
  expect(await anteriores(outros)).toEqual(deAntes)
  // Back to the 21st, so the undo has a split month to mend: from 2666.67 and 400.00 to a whole
  // month as a guard.
  await gravarNaFicha(passaA('2026-11-21'))
  await gravarNaFicha(guardada => mudancaPorDesfazer(guardada)!.registro)
  expect(await paga()).toEqual([2000_00, 600_00])
})
