// @vitest-environment happy-dom
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test, vi } from 'vitest'
import { somaDe } from '@/data/empresa/somaDe'
import type { Extra, Lotacao, Posto, Turno } from '@/escalas/tipos'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Ponto } from '../../tipos'
import { escalaNoAparelho } from '../postosDoRelogio'
import { oQueSeBateAgora } from '../turnoDeQuemBate'
import { baterPeloCelular } from './baterPeloCelular'

/**
 * Awaited at module level, so the organization and its signed-in user exist before the test body
 * asks for uids or writes anything.
 */
const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco, gatilhos, uids } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Writes and reads share the same root, so a path such as turnos/a lands where ler('turnos') looks
 * for it.
 */
const gravar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
const ler = <T>(colecao: string) => banco.buscar<T & { id: string }>(`${RAIZ}/${colecao}`)

test('o freelancer que bate pelo celular um dia em cada um de dois postos recebe as duas diárias', async () => {
  // Date alone is faked: real timers keep running, so awaited work can still finish. The explicit
  // -03:00 fixes the instant whatever the time zone of the machine.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-08-11T06:55:00-03:00') })
  onTestFinished(() => void vi.useRealTimers())
  await gravar('funcionarios/ivo', { nome: 'Ivo', vinculo: 'Freelancer' })
  await gravar('extras_tabela/Doca', { funcao: 'Doca', valorCentavos: 160_00 })
  for (const [postoId, data] of [
    ['a', '2026-08-11'],
    ['b', '2026-08-12'],
  ]) {
    // The lotação and the published shift must name the same person and post, so both are spread
    // from this object.
    const dele = { funcionarioId: 'ivo', postoId }
    await gravar(`postos/${postoId}`, { nome: postoId, clienteId: 'c' })
    await gravar(`escalas/${postoId}`, { ...dele, status: 'Ativo', tipoJornada: 'Freelancer' })
    await gravar(`turnos/${postoId}`, { ...dele, funcao: 'Doca', data, horario: '07:00–19:00', estado: 'publicado' })
  }
  for (const dia of ['2026-08-11', '2026-08-12'])
    for (const [tipo, hora] of [
      ['Entrada', '06:55'],
      ['Saída', '19:02'],
    ] as const) {
      // The clock moves before the reads, because the turn below is worked out from Date.now().
      vi.setSystemTime(new Date(`${dia}T${hora}:00-03:00`))
      // Read afresh for each punch: the Saída is expected next only if the Entrada just written is
      // among batidasDoAparelho.
      const celular = {
        uid: uids.Operacional,
        escalas: await ler<Lotacao>('escalas'),
        postos: await ler<Posto>('postos'),
        turnos: await ler<Turno>('turnos'),
        batidasDoAparelho: await ler<Ponto>('pontos'),
      }
      const turno = oQueSeBateAgora(celular.batidasDoAparelho, escalaNoAparelho(celular, 'ivo'), Date.now())
      expect(turno.proximo).toBe(tipo)
      const pessoa = { id: 'ivo', nome: 'Ivo', confidence: 1 }
      expect(await baterPeloCelular(tipo, { celular, pessoa, turno })).toMatchObject({ registrada: true })
    }
  // The routine gets noon of the 13th, when both shifts, of the 11th and the 12th, are already
  // over.
  await servidor.rotinas.rodar('extrasDeQuemAfinalVeio', AMBIENTE_DE_TESTE, new Date('2026-08-13T12:00:00-03:00'))
  await gatilhos.esperar()
  const diarias = await ler<Extra>('extras')
  // Sorted, so the check does not depend on the order in which the extras come back.
  expect(diarias.map(({ postoId }) => postoId).sort()).toEqual(['a', 'b'])
  // Two days at 16000 centavos make 32000. An extra without a value counts as zero and would fail
  // the sum.
  expect(somaDe(diarias, ({ valorCentavos }) => valorCentavos ?? 0)).toBe(320_00)
})
