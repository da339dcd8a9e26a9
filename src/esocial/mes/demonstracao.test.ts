/*
 * Builds the example data for a given day and checks what it holds about eSocial: the closed
 * months of two companies, the one month that disagrees with the government, the one rejected
 * event and the accepted terminations. The dates in the table are passed in as today, so the
 * expected months follow from them and not from the clock.
 */
import { demonstracaoDe } from '@ferramentas/base/demonstracaoGuardada'
import { expect, test } from 'vitest'
import type { CompetenciaDoEsocial } from '@/cadastro/esocial/competencia'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import type { EventoEsocial } from '../tipos'
import { diferencasForaDaTolerancia } from './textosDaConferencia'

test.each([
  ['2027-01-04', ['2026-09', '2026-10', '2026-11']],
  ['2027-03-01', ['2026-11', '2026-12', '2027-01']],
])('em %s, as duas empresas têm no governo os três últimos meses vencidos, e só um não bate', async (hoje, meses) => {
  const documentos = await demonstracaoDe(hoje)
  const ler = <T>(procurada: string) =>
    documentos.flatMap(({ colecao, id, dados }) => (colecao === procurada ? [{ ...dados, id } as unknown as T] : []))
  const registros = ler<CompetenciaDoEsocial>('esocial_competencias')
  for (const empresaId of ['empresa-vigilancia', 'empresa-servicos'])
    expect(registros.filter(um => um.empresaId === empresaId).map(um => [um.competencia, um.situacao])).toEqual(
      meses.map(mes => [mes, 'fechada']),
    )
  const comDiferenca = registros.filter(({ conferencia }) => diferencasForaDaTolerancia(conferencia).length > 0)
  // Both the count and the place are fixed here: one record over the two companies, in the latest
  // month.
  expect(comDiferenca.map(({ competencia }) => competencia)).toEqual([meses.at(-1)])

  const eventos = ler<EventoEsocial>('esocial_eventos')
  expect(eventos.filter(({ situacao }) => situacao === 'rejeitado')).toHaveLength(1)
  const saidas = eventos.filter(({ codigo, situacao }) => codigo === 'S-2299' && situacao === 'aceito')
  expect(saidas.map(({ referencia }) => referencia?.funcionarioId).sort()).toEqual(
    ler<Rescisao>('rescisoes')
      .map(({ funcionarioId }) => funcionarioId)
      .sort(),
  )
  // Two empty lists would also satisfy the equality above, so this proves there are terminations.
  expect(saidas).not.toEqual([])
})
