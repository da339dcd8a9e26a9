// @vitest-environment happy-dom

import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { act, renderHook, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { calcularMesDeUmaVez } from '@/folha/calculo/calcularMes'
import { contextoDoAcervo } from '@/folha/calculo/contextoDoAcervo'
import { lancarFaltaDoLote } from '@/ponto/lotes/presenca/gravarPresenca'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { avisoDasFaltasAMao } from '../faltasAMao'
import { useLancamento } from './useLancamento'

/**
 * Signs in once, before the test is defined. The handle is used both to seed the database and to
 * read back what the page saved.
 */
const { servidor } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * A Wednesday, so a working day on the 5x2 schedule given to everyone below.
 */
const DIA = '2026-11-18'
const PESSOAS = Array.from({ length: 40 }, (_, i) => `p${i}`)

/** Quantas pessoas a folha desconta, e quanto. */
async function descontos(): Promise<[number, number]> {
  // Read afresh from the database on each call, so the figures reflect what was really saved and
  // not state left in a hook.
  const colecoes = ['empresas', 'funcionarios', 'postos', 'escalas', 'ocorrencias', 'frequencia_ajustes']
  const lidas = new Map(
    await Promise.all(colecoes.map(async nome => [nome, await servidor.banco.buscar(`${RAIZ}/${nome}`, {})] as const)),
  )
  // The calculation date falls after the end of the month under test, so the day of the absence is
  // already past. A collection with no data becomes an empty list.
  const contexto = contextoDoAcervo(<T,>(nome: string) => (lidas.get(nome) ?? []) as T[], {
    competencia: '2026-11',
    empresaId: 'e1',
    hoje: '2026-12-20',
  })
  const valores = calcularMesDeUmaVez(contexto).pessoas.map(({ r }) => r.descontoFaltas)
  // The count alone could hide a wrong amount, so the largest discount goes with it. When the
  // count is 0 the maximum shows 0 as well.
  return [valores.filter(valor => valor > 0).length, Math.max(...valores)]
}

/**
 * The hook under test needs the session and the notices, so it is rendered inside both providers.
 */
const Pagina = ({ children }: { children: ReactNode }) => (
  <AuthProvider>
    <ProvedorDeAvisos>{children}</ProvedorDeAvisos>
  </AuthProvider>
)

/**
 * Fills in the form but does not save it: the caller decides whether to call
 * `result.current.registrar()`. It also has to unmount, so that the forty hooks do not stay alive
 * together.
 */
async function registrar(funcionarioId: string, form: object) {
  const pessoa = { funcionarioId, autor: 'Rita', ausencias: [] }
  const { result, unmount } = renderHook(() => useLancamento(pessoa), { wrapper: Pagina })
  // The provider may not render its children at once, and until then there is no form to change.
  await waitFor(() => expect(result.current).toBeTruthy())
  act(() => result.current.mudar({ de: DIA, ...form }))
  return { result, unmount }
}

test('quarenta faltas lançadas em lote e abonadas no dia seguinte não descontam nada a ninguém', async () => {
  const lote = servidor.banco.lote()
  lote.gravar(`${RAIZ}/empresas/e1`, { nome: 'Guarda' })
  lote.gravar(`${RAIZ}/postos/p`, { nome: 'Doca', clienteId: 'c' })
  for (const id of PESSOAS) {
    const vinculo = 'CLT - Prazo Indeterminado'
    lote.gravar(`${RAIZ}/funcionarios/${id}`, {
      ...{ nome: id, empresaId: 'e1', admissao: '2024-03-04', vinculo, salarioCentavos: 3000_00 },
    })
    // The external record covers the whole of November, so the absence entered for the 18th falls
    // inside a batch period.
    lote.gravar(`${RAIZ}/escalas/${id}`, {
      ...{
        funcionarioId: id,
        postoId: 'p',
        status: 'Ativo',
        tipoJornada: '5x2',
        horaEntrada: '08:00',
        horaSaida: '17:00',
      },
      registroExterno: [{ inicio: '2026-11-01', fim: '2026-11-30', loteId: 'l' }],
    })
  }
  await servidor.banco.escrever(lote)
  for (const id of PESSOAS) await lancarFaltaDoLote(id, DIA, 'Greve de ônibus', { uid: 'u', nome: 'Rita' })
  // Proves the starting point: all forty are discounted. Without it the zeros at the end could
  // pass even if the absences had never been entered. The amount, 10000 centavos, is one thirtieth
  // of the 300000 salary.
  expect(await descontos()).toEqual([40, 100_00])

  // A falta, e as horas de consulta, deixam-na como está.
  for (const form of [{ motivo: 'falta' }, { motivo: 'atestado', parcial: true }]) {
    // These two forms are only filled in and then dropped, so p0 still has the absence when the
    // loop below reaches it.
    const { result, unmount } = await registrar('p0', form)
    expect(result.current.faltasAMao).toEqual([])
    unmount()
  }
  for (const id of PESSOAS) {
    const { result, unmount } = await registrar(id, { motivo: 'atestado' })
    // Quem salva sem esperar que a página as leia tira-as também.
    if (id !== 'p1') await waitFor(() => expect(result.current.faltasAMao).toEqual([DIA]))
    // One person is enough to check the wording of the notice.
    if (id === 'p0')
      expect(avisoDasFaltasAMao(result.current.faltasAMao)).toBe(
        'A falta de 18/11/2026, lançada à mão, sai ao registrar.',
      )
    // The result is awaited inside `act`, so the state updates caused by saving are applied before
    // the hook is unmounted.
    await act(async () => expect(await result.current.registrar()).toBe(true))
    unmount()
  }
  // Covers p1 too, who saved without waiting for the absences to appear on the form.
  expect(await descontos()).toEqual([0, 0])
})
