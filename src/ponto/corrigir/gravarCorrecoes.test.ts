/*
 * Checks, against the test server, which document a typed exit lands in. The list of punches the
 * caller had in view decides: while it lacks the shared id, a second write replaces the first;
 * once it holds it, a new document is created.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { batidasDoTexto } from '../frequencia/paraTestes'
import type { Ponto } from '../tipos'
import { gravarCorrecoes } from './gravarCorrecoes'

const { servidor } = await entrarNoAmbienteDeTeste('RH')

test('de duas pessoas que digitam a mesma saída ao mesmo tempo fica a última; a de quem já via uma é outra', async () => {
  const dia = '2026-03-10'
  const digitar = (hora: string, batidas: readonly Ponto[]) => {
    const data = `${dia}T${hora}:00.000Z`
    return gravarCorrecoes({ id: 'ana' }, [{ acao: 'criar', tipo: 'Saída', data }], 'Rita', { dia, batidas })
  }
  const gravadas = () => servidor.banco.buscar<Ponto>(`orgs/${AMBIENTE_DE_TESTE}/pontos`)
  const vistas = batidasDoTexto('E08:00')
  await digitar('20:00', vistas)
  // Same stale list as the call before, so the same id: 21:30 replaces 20:00.
  await digitar('21:30', vistas)
  expect(await gravadas()).toMatchObject([{ tipo: 'Saída', data: `${dia}T21:30:00.000Z` }])
  await digitar('23:00', await gravadas())
  expect(await gravadas()).toHaveLength(2)
})
