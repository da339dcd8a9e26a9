/*
 * Builds the demonstration data for two fixed dates and checks what it shows on each: how many
 * people are away, and that the single accident has its CAT issued on time. Documents are read
 * back by collection and cut down to the day under test. The accident rows then go through
 * agruparAusencias, whose periods feed prazosDaCat.
 */
import { demonstracaoDe } from '@ferramentas/base/demonstracaoGuardada'
import { expect, test } from 'vitest'
import { MOTIVO_DO_ACIDENTE } from '@/escalas/jornada/motivosDeAusencia'
import type { EscalaZerada } from '@/escalas/tipos'
import type { DetalheDaOcorrencia, Ferias } from '../tipos'
import { agruparAusencias } from './agruparAusencias'
import { prazosDaCat } from './prazosDaCat'

test.each(['2027-01-04', '2027-03-01'])(
  'em %s faltam umas dez pessoas, e o único acidente foi comunicado no prazo',
  async hoje => {
    const documentos = await demonstracaoDe(hoje)
    const ler = <T>(procurada: string) =>
      documentos.flatMap(({ colecao, id, dados }) => (colecao === procurada ? [{ ...dados, id } as unknown as T] : []))
    // Both ends count, and a period without fim is still open.
    const valeHoje = ({ inicio, fim }: Pick<EscalaZerada, 'inicio' | 'fim'>) => inicio <= hoje && (!fim || fim >= hoje)
    const detalhes = ler<DetalheDaOcorrencia>('ocorrencias_detalhe').filter(({ motivo }) => motivo)
    const fora = [
      ...ler<Ferias>('ferias').filter(valeHoje),
      ...ler<EscalaZerada>('escalas_zeradas').filter(valeHoje),
      ...detalhes.filter(({ data }) => data === hoje),
    ].map(({ funcionarioId }) => funcionarioId)
    // Nobody may be away for two reasons on the same day: a repeated person makes the set smaller
    // than the list.
    expect(new Set(fora).size).toBe(fora.length)
    expect(fora.length).toBeGreaterThanOrEqual(8)
    expect(fora.length).toBeLessThanOrEqual(11)

    const acidentes = agruparAusencias(detalhes.filter(({ motivo }) => motivo === MOTIVO_DO_ACIDENTE)).map(
      ({ de, itens: [primeira] }) => ({ ...primeira!, de }),
    )
    // The expected array has one element, so a second accident would fail too.
    expect(prazosDaCat({ acidentes, hoje })).toMatchObject([{ situacao: 'emitida', emitidaComAtraso: false }])
  },
)
