/*
 * Checks that a lost day is valued by the agreement in force on that day, using a person who moves
 * from RJ to MG in the middle of June.
 */
import { expect, test } from 'vitest'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import type { Posto } from '@/escalas/tipos'
import { abatimentoDaPessoa } from './abatimentoDaPessoa'
import { politica } from './servidor/paraTestes'

test('de quem mudou de convenção no dia 16, o dia perdido antes abate o que valia então', () => {
  const posto = (uf: string) => ({ id: uf, uf, municipio: 'Centro' }) as Posto
  const politicasBeneficio = [politica('RJ', 40_00), politica('MG', 30_00, { uf: 'MG' })] as never
  const { abatimento } = abatimentoDaPessoa(
    {
      config: { ...PARAMETROS_DO_DP_PADRAO, politicasBeneficio },
      baseLegal: fonteDaBase(),
      func: { id: 'ana', status: 'Ativo', admissao: '2026-01-01', cargo: 'Vigilante' } as Funcionario,
      lugar: {
        competencia: '2026-06',
        posto: posto('MG'),
        // The schedule starts on 1 June and works every other day, which gives 8 shifts up to the
        // 15th and 7 after it, matching the 8 × 40.00 + 7 × 30.00 bought below. The absence on the
        // 5th falls in the RJ part.
        postoEm: (dia: string) => posto(dia < '2026-06-16' ? 'RJ' : 'MG'),
        escala: { status: 'Ativo', tipoJornada: '12x36', diaBase: '2026-06-01' },
        ocorrencias: [{ data: '2026-06-05', status: 'Falta' }],
      } as never,
      ate: '2026-06-20',
      frequencia: [],
    },
    {
      ...{ beneficio: 'VR', valorDiaDaLinhaCentavos: 30_00, jaAbatidoCentavos: 0, faltaDoPonto: 'pedido' },
      comprado: { dias: 15, centavos: 8 * 40_00 + 7 * 30_00 },
    },
  )
  // The result is 40.00 although the order line passes 30.00 as its daily value, so food benefits
  // must not be priced by the line.
  expect(abatimento?.centavos).toBe(-40_00)
})
