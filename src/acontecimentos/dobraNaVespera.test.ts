/*
 * Five relief porters each cover both shifts of a post on the 24th and are due at post b on the
 * 25th, differing in what they punched on the eve. The records are written once, while the module
 * loads, and three tests then question the time clock, the payroll and the client's measurement.
 * They share that store and run in order: the second test types one case's missing exit, and the
 * third reads the punches with it in place.
 */
import { expect, test } from 'vitest'
import { type Dia, diasDoMes } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { idDoTurno } from '@/escalas/agenda/turno'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import { apurarMedicao } from '@/faturamento/medir/apurarMedicao'
import { oQueSeBateAgora } from '@/ponto/bater/turnoDeQuemBate'
import { correcoesDoDia } from '@/ponto/corrigir/correcaoDoDia'
import { gravarCorrecoes } from '@/ponto/corrigir/gravarCorrecoes'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import type { Ponto } from '@/ponto/tipos'
import { abrirCasa } from './paraTestes'

/*
 * Na véspera de Natal faltam os dois de um posto, o do dia e o da noite. Quem os cobre fica lá 24 horas, e às sete da manhã segue para o
 * plantão dele, noutro posto. O mesmo trabalho paga-se o mesmo, tenha ou não batido a troca de turno, e o cliente teve os dois turnos.
 */

const casa = await abrirCasa('2026-12-01')
const { gravar, ler, em, banco, raiz } = casa
const [VESPERA, NATAL] = ['2026-12-24', '2026-12-25']

/** O que bateu no posto que cobriu. */
const COMO_BATEU = {
  'a troca de turno também': 'E07:00 S19:00 E19:00 +S07:00',
  'só a entrada e a saída': 'E07:00 +S07:00',
  'só a entrada, e o DP digitou a saída': 'E07:00',
  'o intervalo ao meio-dia': 'E07:00 A12:00 R13:00 +S07:00',
  'o intervalo só à noite': 'E07:00 A23:30 +R00:30 +S07:00',
}
/**
 * The position in COMO_BATEU goes into the ids, so index 2 is ivo-2 at post a-2. The tests rely on
 * this order, picking cases by position and listing the expected results row by row.
 */
const casos = Object.entries(COMO_BATEU).map(([como, batidas], i) => ({
  como,
  batidas,
  id: `ivo-${i}`,
  posto: `a-${i}`,
}))
const DE_DIA = { tipoJornada: '12x36', horaEntrada: '07:00', horaSaida: '19:00' }
const A_NOITE = { tipoJornada: '12x36', horaEntrada: '19:00', horaSaida: '07:00' }

async function contratar(id: string, postoId: string, jornada: object) {
  const ficha = { nome: id, cargo: 'Porteiro', status: 'Ativo', empresaId: 'e', vinculo: 'CLT - Prazo Indeterminado' }
  await gravar(`funcionarios/${id}`, { ...ficha, admissao: '2026-12-01', salarioCentavos: 2200_00 })
  await gravar(`escalas/${id}`, { funcionarioId: id, postoId, status: 'Ativo', ...jornada })
}
const bater = async (id: string, postoId: string, dia: Dia, texto: string) => {
  for (const { id: chave, ...batida } of batidasDoTexto(texto, dia))
    await gravar(`pontos/${id}-${dia}-${chave}`, {
      ...{ ...batida, funcionarioId: id, postoId, dispositivoId: postoId, metodo: 'facial', nsr: 1 },
    })
}

await gravar('empresas/e', { nome: 'Alfa', cnpj: '11222333000181' })
await gravar('postos/b', { nome: 'B', clienteId: 'b', regimeEscala: 'escala' })
for (const { id, posto, batidas } of casos) {
  await gravar(`postos/${posto}`, { nome: posto, clienteId: 'a', regimeEscala: 'escala' })
  // A 12x36 rota works every other day from diaBase. Counted from the 24th, the absent pair are
  // due on even days; the relief, counted from the 25th, works odd ones, so the eve is his day
  // off.
  await contratar(`dia-${posto}`, posto, { ...DE_DIA, diaBase: VESPERA })
  await contratar(`noite-${posto}`, posto, { ...A_NOITE, diaBase: VESPERA })
  await contratar(id, 'b', { ...DE_DIA, diaBase: NATAL })
  await gravar(`turnos/${idDoTurno(posto, VESPERA, id)}`, {
    ...{ postoId: posto, data: VESPERA, funcionarioId: id, horario: '07:00–07:00', origem: 'avulso', vinculo: 'clt' },
    ...{ estado: 'publicado', publicadoEm: '2026-12-20T12:00:00Z' },
  })
  // The odd days from 1 to 31 make 16 at post b. On the 25th the template gives E07:40 instead of
  // E07:00, leaving forty minutes to come from the post he left at seven.
  for (const dia of diasDoMes('2026-12'))
    if (Number(dia.slice(8)) % 2) await bater(id, 'b', dia, `E07:${dia === NATAL ? 40 : '00'} A12:00 R13:00 S19:00`)
  await bater(id, posto, VESPERA, batidas)
}

test('ao fim das 24 horas o relógio propõe a saída, e no outro posto a entrada', async () => {
  const [escalas, turnos] = [await ler<Lotacao>('escalas'), await ler<Turno>('turnos')]
  const propoe = (hora: string) => {
    const dele = <T extends { funcionarioId: string }>(todos: readonly T[]) =>
      todos.filter(({ funcionarioId }) => funcionarioId === 'ivo-0')
    const escala = { lotacoes: dele(escalas), turnos: dele(turnos) }
    // The instant is passed in with its own offset, so the simulated clock plays no part. Given
    // just the eve's 07:00 entry, 06:58 still falls within the 24 hours and wants an exit; by
    // 07:40 the exit that was not punched must no longer hold back the next entry.
    return oQueSeBateAgora(batidasDoTexto('E07:00', VESPERA), escala, Date.parse(`${NATAL}T${hora}:00-03:00`)).proximo
  }
  expect([propoe('06:58'), propoe('07:40')]).toEqual(['Saída', 'Entrada'])
})

test('paga-se o mesmo, tenha ou não batido a troca de turno, e seja a que horas for o intervalo', async () => {
  em('2026-12-28')
  const [, , { id, posto }] = casos as [unknown, unknown, (typeof casos)[number]]
  const batidas = await banco.buscar<Ponto>(`${raiz}/pontos`, { filtros: [['funcionarioId', '==', id]] })
  const escala = (await ler<Lotacao>('escalas')).find(({ funcionarioId }) => funcionarioId === id)!
  // Entry and exit carry the same hour, so the exit has to belong to the next morning; the
  // assertion below wants it on the 25th at 07:00, at the covered post.
  const horarios = { entrada: '07:00', saidaAlmoco: '', retornoAlmoco: '', saida: '07:00' }
  const correcoes = correcoesDoDia(batidas, VESPERA, horarios, escala)
  if (typeof correcoes === 'string') throw new Error(correcoes)
  await gravarCorrecoes({ id }, correcoes, 'Marta', { dia: VESPERA, batidas })
  await casa.servidor.gatilhos.esperar()
  const digitada = (await ler<Ponto>('pontos')).find(ponto => ponto.metodo === 'manual')
  expect(digitada).toMatchObject({ tipo: 'Saída', data: paraISO(`${NATAL}T07:00`), postoId: posto })

  em('2027-01-02')
  const { pessoas } = await casa.folha('2026-12', 'e')
  const pagos = casos.map(caso => pessoas.find(({ func }) => func.id === caso.id)!.r)
  // Three worked straight through and get 24 × 60 = 1440 extra minutes. The two with an hour's
  // break get 23 × 60 = 1380, whether it ran from 12:00 to 13:00 or across midnight from 23:30 to
  // 00:30.
  expect(pagos.map(({ minutosHoraExtra }) => minutosHoraExtra)).toEqual([24, 24, 24, 23, 23].map(horas => horas * 60))
  expect(new Set(pagos.map(({ liquido }) => liquido)).size).toBe(2)
})

test('o cliente teve os dois turnos: contam-se, ou diz-se que um foi descontado a quem lá ficou', async () => {
  const [postos, lotacoes] = [await ler<Posto>('postos'), await ler<Lotacao>('escalas')]
  const [pontos, avulsos] = [await ler<Ponto>('pontos'), await ler<Turno>('turnos')]
  const medir = ({ posto }: (typeof casos)[number]) => {
    const daqui = <T extends { postoId?: string | null }>(todos: readonly T[]) =>
      todos.filter(({ postoId }) => postoId === posto)
    const { comparacao, avisos } = apurarMedicao(
      { competencia: '2026-12', postos: [{ postoId: posto }] },
      {
        ...{ postos, feriados: null, fichaDe: () => ({}) },
        ...{ lotacoes: daqui(lotacoes), pontos: daqui(pontos), avulsos: daqui(avulsos) },
      },
    )
    const daVespera = comparacao.flatMap(({ turnos }) => turnos).filter(({ data }) => data === VESPERA)
    return [
      daVespera.filter(({ coberto }) => coberto).length,
      avisos.filter(aviso => /turno anterior/.test(aviso)).length,
    ]
  }
  // Covered shifts plus notices come to two in every row, so no shift disappears without a word.
  // Only the handover punched at 19:00 shows both as covered; the other four have one covered and
  // one notice.
  expect(casos.map(medir)).toEqual([
    [2, 0],
    [1, 1],
    [1, 1],
    [1, 1],
    [1, 1],
  ])
})
