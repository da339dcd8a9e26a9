/*
 * Gathers what a termination settlement is calculated from: records, time clock, missed days,
 * earlier attendance and the library of agreements. The records come first because both attendance
 * periods are derived from them. It accepts either the database or a running transaction.
 */
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import type { Dia, Periodo } from '@/data/calendario/dias'
import type { Ler } from '@/data/leituras/colecoes'
import { leitorDaRaiz } from '@/data/servidor/leitorDoAmbiente'
import { lerRegistrosCom } from '@/escalas/batidas/registrosDoPonto'
import { periodoDoPonto } from '@/folha/calculo/registrosDaFolha'
import { abrirDiarias, buscaDasDiarias } from '@/ponto/frequencia/diariasReunidas'
import { lerDiasQueFaltou } from '../../lerDiasQueFaltou'
import type { LeituraDoAcerto } from '../apurarAcerto'
import { type PontoDaPessoa, periodoPagoNoutroSistema, SEM_PONTO } from '../mediaPeloPonto'
import { lerRegistrosDoAcerto } from '../registrosDoAcerto'

export async function lerPontoDaPessoa(
  ler: Ler,
  periodo: Periodo | null,
  funcionarioId: string,
): Promise<PontoDaPessoa> {
  // No period means there is nothing to look up, so no query is made.
  if (!periodo) return SEM_PONTO
  // Both lookups are maps keyed by person; someone without entries gets empty lists, not
  // undefined.
  return {
    batidas: (await lerRegistrosCom(ler, periodo, funcionarioId)).pontos.get(funcionarioId) ?? [],
    diarias:
      abrirDiarias(await ler('diarias_do_mes', ...buscaDasDiarias(periodo, funcionarioId).filtros)).get(
        funcionarioId,
      ) ?? [],
  }
}

/** O mesmo que a página lê para o acerto, sem os limites de quem pediu. */
export async function lerAcerto(
  de: Banco | Transacao,
  raiz: string,
  funcionarioId: string,
  desligamento: Dia,
): Promise<LeituraDoAcerto> {
  const ler = leitorDaRaiz(de, raiz)
  const competencia = desligamento.slice(0, 7)
  const registros = await lerRegistrosDoAcerto(ler, funcionarioId, competencia)
  // The library is read straight from `de`, at the top-level `convencoes` collection, because it
  // isn't kept under `raiz` like the data of one environment.
  return {
    registros,
    ponto: await lerRegistrosCom(ler, periodoDoPonto(competencia, registros.fechadas), funcionarioId),
    diasQueFaltou: await lerDiasQueFaltou(ler, funcionarioId),
    pontoDeAntes: await lerPontoDaPessoa(ler, periodoPagoNoutroSistema(registros, desligamento), funcionarioId),
    biblioteca: await de.buscar<ConvencaoDaBiblioteca>('convencoes', {}),
  }
}
