/*
 * Twelve people, one for each pairing of four ways of recording a two-day absence with three
 * moments of doing it, go through the same November, and their pay, vouchers and agenda are
 * compared. The single test walks along the calendar: contarOsDe moves the clock and records one
 * moment's people, while the alarm, the punches and the closing happen in between. The steps write
 * to one store, so moving any of them changes what the later ones find.
 */
import { expect, test } from 'vitest'
import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO } from '@/afastamentos/ausencias/lancamento'
import type { Ocorrencia } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import { lancarFalta } from '@/escalas/agenda/dia/gravarNoDia'
import { comOsTurnos, criarQuadro, SEM_TURNOS } from '@/escalas/agenda/quadro'
import { idDoTurno } from '@/escalas/agenda/turno'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import { gravarAjusteDoDia } from '@/ponto/corrigir/gravarAjusteDoDia'
import { abrirCasa } from './paraTestes'

/*
 * Um casamento, um nascimento, uma morte, o tribunal, a folga de quem foi mesário: dois dias cada, contados de todas as maneiras e a
 * qualquer hora, custam o mesmo.
 */

const { em, gravar, ler, rotina, baterPonto, folha, fecharFolha, diferencas, servidor } = await abrirCasa(
  '2026-11-02',
  'RH',
)
const DIAS: readonly Dia[] = ['2026-11-17', '2026-11-18']
const FERIADOS = ['2026-11-02', '2026-11-20']
/**
 * November 2026 has 21 weekdays; take away the holidays on the 2nd and 20th and the absence on the
 * 17th and 18th, and 17 are left. The list is what people punch and, by its length, the voucher
 * days expected.
 */
const TRABALHADOS = diasDoMes('2026-11').filter(
  dia => ![0, 6].includes(diaDaSemana(dia)) && ![...FERIADOS, ...DIAS].includes(dia),
)

type Contar = (pessoa: string, motivo: string) => Promise<unknown>
const lancar = async (pessoa: string, form: Partial<typeof LANCAMENTO_EM_BRANCO>) =>
  gravarDias(
    diasDoLancamento(
      { ...LANCAMENTO_EM_BRANCO, ...form },
      { funcionarioId: pessoa, postoId: 'p1', grupoId: `${pessoa}-${form.de}` },
    ),
  )
const emCadaDia = async (contar: (dia: Dia) => Promise<unknown>) => {
  for (const dia of DIAS) await contar(dia)
}

/**
 * The entry by hours runs from 08:30 to 18:00 against a shift of 08:00 to 17:00, so the first half
 * hour stays uncovered, which sets that group apart in the last assertion. The time-clock way
 * ignores the reason.
 */
const MANEIRAS: Record<string, Contar> = {
  'dias inteiros': (pessoa, motivo) => lancar(pessoa, { motivo, de: DIAS[0], ate: DIAS[1] }),
  'pelas horas do papel': (pessoa, motivo) =>
    emCadaDia(de => lancar(pessoa, { motivo, de, parcial: true, horaInicio: '08:30', horaFim: '18:00' })),
  'abonados no ponto': pessoa =>
    emCadaDia(dia => gravarAjusteDoDia(pessoa, dia, 'abono', 'trouxe o papel', { uid: 'u', nome: 'Marta' })),
  'na agenda': (pessoa, motivo) =>
    emCadaDia(data =>
      lancarFalta(
        { postoId: 'p1', data } as Parameters<typeof lancarFalta>[0],
        { funcionarioId: pessoa, nome: pessoa } as Parameters<typeof lancarFalta>[1],
        { motivo, observacao: '', precisaDeAprovacao: false },
      ),
    ),
}
const QUANDO = { antes: '2026-11-10', 'depois, ainda no mês': '2026-11-27', 'depois de paga a folha': '2026-12-10' }
const MOTIVOS = ['casamento', 'paternidade', 'luto', 'juizo', 'mesario'].map(motivo => `licenca-${motivo}`)

/**
 * The index i * 4 + j runs from 0 to 11 and wraps at five reasons, so the same way gets a
 * different reason at each moment: whole days take 0, 4 and 8 % 5 = 3.
 */
const casos = Object.keys(QUANDO).flatMap((quando, i) =>
  Object.entries(MANEIRAS).map(([maneira, contar], j) => ({
    ...{ quando, contar, pessoa: `p${i}${j}`, nome: `${maneira}, ${quando}` },
    motivo: MOTIVOS[(i * 4 + j) % MOTIVOS.length]!,
  })),
)

await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
await gravar('postos/p1', { nome: 'Portaria', clienteId: 'c', regimeEscala: 'escala' })
await gravar('dispositivos/p1', { postoId: 'p1', ativo: true })
for (const { pessoa, nome } of casos) {
  await gravar(`funcionarios/${pessoa}`, {
    ...{ nome, status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: 3000_00 },
    ...{ admissao: '2025-07-01', pontoDesde: '2025-07-01', usaVT: true },
    valeTransporte: { trechos: [{ id: 't', descricao: '', tarifaCentavos: 600, viagensDia: 2 }] },
  })
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
  await gravar(`escalas/${pessoa}`, { funcionarioId: pessoa, postoId: 'p1', status: 'Ativo', ...jornada })
  for (const data of DIAS)
    await gravar(`turnos/${idDoTurno('p1', data, pessoa)}`, {
      ...{ postoId: 'p1', data, funcionarioId: pessoa, horario: '08:00–17:00' },
      ...{ estado: 'publicado', publicadoEm: '2026-11-05T12:00:00Z' },
    })
}

/**
 * The clock stays where this leaves it, so the caller must set it again before a step that belongs
 * to another date.
 */
async function contarOsDe(quando: keyof typeof QUANDO) {
  em(QUANDO[quando])
  for (const caso of casos) if (caso.quando === quando) await caso.contar(caso.pessoa, caso.motivo)
  await servidor.gatilhos.esperar()
}

async function naoApareceram() {
  const registros = {
    ...{ postos: await ler<Posto>('postos'), escalas: await ler<Lotacao>('escalas') },
    ...{ funcionarios: await ler<Funcionario>('funcionarios'), ocorrencias: await ler<Ocorrencia>('ocorrencias') },
    ...{ ferias: [], config: { feriadosExtras: [], feriadosLocais: [], localPadrao: null }, dias: [...DIAS] },
  }
  const linhas = criarQuadro(registros)(comOsTurnos(SEM_TURNOS, await ler<Turno>('turnos')))
  const pessoas = linhas.flatMap(({ celulas }) => celulas).flatMap(celula => celula.pessoas)
  return [...new Set(pessoas.flatMap(({ nome, presenca }) => (presenca === 'nao-apareceu' ? nome : [])))].sort()
}

test('o salário, o vale e a agenda são os mesmos', async () => {
  await contarOsDe('antes')
  // At 18:00 on both days only the first group has its leave recorded; the other eight have
  // neither punch nor reason. Whatever the alarm makes of that must not count as an absence once
  // their leave is entered.
  for (const dia of DIAS) {
    em(dia, '18:00')
    await rotina('alarmeDeFalta')
  }
  await contarOsDe('depois, ainda no mês')
  for (const { pessoa } of casos) await baterPonto(pessoa, TRABALHADOS)
  em('2026-12-02')
  const fechamento = await fecharFolha('2026-11', 'e1', '2026-12-04')
  await contarOsDe('depois de paga a folha')

  // Someone with no proposals ends up with an empty string, but someone missing from the
  // differences would give undefined and fail the comparison.
  const acertos = new Map(
    (await diferencas('2026-11', fechamento)).map(({ funcionarioId, propostas }) => [
      funcionarioId,
      propostas.map(({ natureza, valorCentavos }) => `${natureza} ${valorCentavos}`).join(),
    ]),
  )
  const { pessoas } = await folha('2026-11', 'e1')
  const contas = pessoas.map(({ func, faltas, r }) => [func.nome, faltas, r.vtDiasPagos, acertos.get(func.id)])
  // The last group was still unrecorded when the payroll closed, so money is owed back: 3,000.00 /
  // 30 = 100.00 a day, and two days make 20000 cents. The others were recorded in time and expect
  // no proposal.
  expect(Object.fromEntries(contas.map(([nome, ...conta]) => [nome, conta]))).toEqual(
    Object.fromEntries(
      casos.map(({ nome, quando }) => [
        nome,
        [0, TRABALHADOS.length, quando === 'depois de paga a folha' ? 'estornoFaltasAnteriores 20000' : ''],
      ]),
    ),
  )
  // A ausência de horas não tira ninguém do posto: às oito, esperava-se por ela.
  const pelasHoras = casos.flatMap(({ nome }) => (nome.startsWith('pelas horas') ? nome : []))
  expect(await naoApareceram()).toEqual(pelasHoras.sort())
})
