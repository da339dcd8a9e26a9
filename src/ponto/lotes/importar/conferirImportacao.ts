/*
 * Builds the preview of an import by comparing the punches of a file with those already in the
 * system and with the closed sheets. The readings come first, then the punches are matched to
 * their owners, and each owner is evaluated in slices that can report progress. It reads and
 * compares, and writes nothing.
 */
import type { Periodo } from '@/data/calendario/dias'
import { agoraEmMs } from '@/data/calendario/fuso'
import { lerNaPagina } from '@/data/leituras/umaVez'
import { type Acompanhamento, emFatias } from '@/data/trabalho/emFatias'
import { buscasDasBatidas, leitorDasBatidas } from '@/escalas/batidas/batidasReunidas'
import type { LeituraDeBatidas } from '../../afd/leituraDeBatidas'
import type { CadastroDoPonto } from '../grupo'
import { lerFolhasFechadas } from '../leituras'
import { avaliadorDaImportacao, separarPorDono } from './previaDaImportacao'

/** De quem é cada batida do arquivo, e quais o sistema ainda não tem. */
export async function conferirImportacao(
  lido: LeituraDeBatidas,
  { funcionarios, escalas }: Pick<CadastroDoPonto, 'funcionarios' | 'escalas'>,
  periodo: Periodo,
  acompanhamento?: Acompanhamento,
) {
  // The two readings do not depend on each other, so they run together; if either fails, the whole
  // check fails.
  const [reunidas, folhaFechada] = await Promise.all([
    Promise.all(buscasDasBatidas(periodo).map(({ colecao, filtros }) => lerNaPagina(colecao, ...filtros))),
    lerFolhasFechadas(periodo, funcionarios),
  ])
  const { donos, semDono } = separarPorDono(lido, funcionarios)
  const pontos = leitorDasBatidas(periodo)(reunidas.flat())
  // The current time is taken once, so everyone is judged against the same instant.
  const avaliar = avaliadorDaImportacao({ ...periodo, pontos, escalas, folhaFechada, agora: new Date(agoraEmMs()) })
  const pessoas = await emFatias(donos, avaliar, acompanhamento)
  return {
    pessoas,
    semDono,
    batidas: pessoas.flatMap(({ entram }) => entram),
    acertos: pessoas.flatMap(({ acertam }) => acertam),
  }
}

export type PreviaDaImportacao = Awaited<ReturnType<typeof conferirImportacao>>
