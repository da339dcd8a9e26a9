/*
 * Checks that reopening an ended lotação leaves each past day reading as it did before. One
 * person's stays are built as ended lotações, the first is reopened with what passadoAoReabrir
 * returns, and the same readers run over both lists. Jornada, day off and posto must agree day by
 * day, and today must show the person back in the portaria.
 */
import { Instante } from '@nuvem/comum/valores'
import { expect, test } from 'vitest'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { datasDoPeriodo } from '../jornada/ausenciasPorDia'
import { folgaNaData, jornadaNaData } from '../jornada/jornadaPorData'
import { lotacaoNoPeriodo, postoPorDia, postosDoDia, postosNoPeriodo } from '../jornada/lotacaoNoPeriodo'
import { lotadosNoDia } from '../jornada/lotacoesVividas'
import type { Lotacao } from '../tipos'
import { lotacaoDeTeste } from './paraTestes'
import { passadoAoReabrir } from './passadoHerdado'

const HOJE = '2026-06-20'
/**
 * Ends yesterday, since today is meant to change: 161 days, counting both ends.
 */
const VIVIDOS = { de: '2026-01-10', ate: somarDias(HOJE, -1) }
const ANA = { id: 'ana' }

/**
 * The start goes into criadoEm and the end into the last change of the escala, both at noon UTC,
 * so that ordinary time zone offsets do not shift the calendar day.
 */
const passou = (id: string, de: Dia, ate: Dia, campos: Partial<Lotacao> = {}): Lotacao =>
  lotacaoDeTeste(id, {
    funcionarioId: ANA.id,
    status: 'Inativo',
    criadoEm: Instante.deData(new Date(`${de}T12:00:00Z`)),
    alteracaoDaEscala: { porUid: 'u', porNome: 'RH', em: `${ate}T12:00:00.000Z` },
    ...campos,
  })

/**
 * Makes the lotação 5x2 up to 28 February and the default 6x1 afterwards, so an earlier jornada of
 * its own has to survive too.
 */
const comOutroHorarioAntes = {
  jornadasAnteriores: [{ ate: '2026-02-28', tipoJornada: '5x2', horaEntrada: '09:00', horaSaida: '18:00' }],
}
/**
 * Differs from the portaria in both posto and pattern, so a day credited to the wrong stay shows
 * up in the comparison.
 */
const garagem = (id: string, de: Dia, ate: Dia) =>
  passou(id, de, ate, { postoId: 'garagem', tipoJornada: '5x2', diasFolga: [0, 6] })
const doca = (id: string, de: Dia, ate: Dia) =>
  passou(id, de, ate, { postoId: 'doca', tipoJornada: '5x1', diasFolga: [2] })

test.each<[string, Lotacao[]]>([
  ['em nenhuma outra', [passou('a', '2026-01-10', '2026-04-15', comOutroHorarioAntes)]],
  ['numa outra', [passou('a', '2026-01-10', '2026-04-15'), garagem('b', '2026-04-15', '2026-06-01')]],
  [
    'em duas outras',
    [
      passou('a', '2026-01-10', '2026-04-15', comOutroHorarioAntes),
      garagem('b', '2026-04-15', '2026-05-01'),
      doca('c', '2026-05-01', '2026-06-01'),
    ],
  ],
])('reaberta a lotação de quem esteve %s, cada dia que passou fica como foi', (_, antes) => {
  const [a, ...outras] = antes
  // The status is set last, so the lotação is active whatever the spread brings.
  const depois = [{ ...a!, ...passadoAoReabrir(a!, antes, HOJE), status: 'Ativo' as const }, ...outras]
  const comoSeLeem = (lotacoes: Lotacao[]) => {
    const noPeriodo = lotacaoNoPeriodo(lotacoes, ANA, VIVIDOS)!
    const [porDia, doDia] = [postoPorDia(lotacoes, ANA, HOJE), postosDoDia(lotacoes, ANA)]
    return datasDoPeriodo(VIVIDOS.de, VIVIDOS.ate, Infinity).map(dia => ({
      dia,
      jornada: jornadaNaData(noPeriodo, dia).tipoJornada,
      folga: folgaNaData(noPeriodo, dia),
      posto: porDia?.(dia) ?? 'portaria',
      postos: doDia?.(dia) ?? [],
      lotada: ['portaria', 'garagem', 'doca'].filter(posto => lotadosNoDia(lotacoes, posto, dia).length),
    }))
  }
  expect(comoSeLeem(depois)).toEqual(comoSeLeem(antes))
  const estadas = (lotacoes: Lotacao[]) => postosNoPeriodo(lotacoes, ANA, VIVIDOS, () => 'cliente')
  expect(estadas(depois)).toEqual(estadas(antes))
  // The comparisons by day stop at yesterday, so the reopening itself is checked here.
  expect(lotadosNoDia(depois, 'portaria', HOJE)).toHaveLength(1)
})
