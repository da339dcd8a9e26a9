/*
 * Checks the generated fleet demonstration as a whole, reading its documents back through the
 * fleet's own rules. One test rebuilds the uses from the inspections and looks for overlaps of the
 * same driver; the other crosses the inspections with the holidays.
 */
import { demonstracaoDe } from '@ferramentas/base/demonstracaoGuardada'
import { expect, test } from 'vitest'
import type { Ferias } from '@/afastamentos/tipos'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { feriasNoDia } from '@/escalas/conferir/ausencias'
import { diaNoFusoDaFrota } from './regras/frota'
import { lerVistoria } from './regras/vistoria'
import { montarUsos } from './usos/usos'

test('ninguém anda com dois carros ao mesmo tempo', async () => {
  const vistorias = (await demonstracaoDe('2026-12-31')).flatMap(({ colecao, id, dados }) =>
    colecao === 'vistorias' ? lerVistoria(dados, id) : [],
  )
  // A use without a return counts as the instant of its pickup, so a forgotten return doesn't
  // clash with later trips.
  const usos = montarUsos(vistorias, []).flatMap(({ retirada, devolucao }) =>
    retirada ? { quem: retirada.motoristaUid, de: retirada.em, ate: devolucao?.em ?? retirada.em } : [],
  )
  // With no uses at all the search below would find nothing and pass.
  expect(usos.length).toBeGreaterThan(300)
  // Both ends count: a pickup at the very instant of another return is an overlap.
  const comDois = usos.filter((um, i) =>
    usos.some((outro, j) => i !== j && outro.quem === um.quem && outro.de <= um.ate && um.de <= outro.ate),
  )
  expect(comDois).toEqual([])
})

test('de férias, ninguém faz a vistoria de um carro', async () => {
  const documentos = await demonstracaoDe('2026-12-31')
  const ferias = documentos.flatMap(({ colecao, dados }) => (colecao === 'ferias' ? (dados as unknown as Ferias) : []))
  const { uid, funcionarioId } = QUEM_ENTRA.supervisor
  const deFerias = documentos
    .flatMap(({ colecao, id, dados }) => (colecao === 'vistorias' ? lerVistoria(dados, id) : []))
    .filter(({ motoristaUid, em }) => {
      // Holidays are kept by employee id, so the account has to be turned into one: `conta-` is
      // cut off, and the supervisor's is looked up.
      const dele = motoristaUid === uid ? funcionarioId : motoristaUid.replace('conta-', '')
      return feriasNoDia(
        ferias.filter(umas => umas.funcionarioId === dele),
        diaNoFusoDaFrota(em),
      )
    })
  expect(deFerias.map(({ em, motoristaNome }) => `${em} ${motoristaNome}`)).toEqual([])
})
