import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import type { Dia, Periodo } from '@/data/calendario/dias'
import { type Buscar, lerRegistrosCom } from '@/escalas/batidas/registrosDoPonto'
import { periodoDoPonto } from '@/folha/calculo/registrosDaFolha'
import { abrirDiarias, buscaDasDiarias } from '@/ponto/frequencia/diariasReunidas'
import { lerDiasQueFaltou } from '../../lerDiasQueFaltou'
import type { LeituraDoAcerto } from '../apurarAcerto'
import { type PontoDaPessoa, periodoPagoNoutroSistema, SEM_PONTO } from '../mediaPeloPonto'
import { lerRegistrosDoAcerto } from '../registrosDoAcerto'

export async function lerPontoDaPessoa(
  buscar: Buscar,
  periodo: Periodo | null,
  funcionarioId: string,
): Promise<PontoDaPessoa> {
  if (!periodo) return SEM_PONTO
  return {
    batidas: (await lerRegistrosCom(buscar, periodo, funcionarioId)).pontos.get(funcionarioId) ?? [],
    diarias: abrirDiarias(await buscar(buscaDasDiarias(periodo, funcionarioId))).get(funcionarioId) ?? [],
  }
}

/** O mesmo que a página lê para o acerto, sem os limites de quem pediu. */
export async function lerAcerto(
  de: Banco | Transacao,
  raiz: string,
  funcionarioId: string,
  desligamento: Dia,
): Promise<LeituraDoAcerto> {
  const buscar: Buscar = ({ colecao, filtros }) => de.buscar(`${raiz}/${colecao}`, { filtros })
  const competencia = desligamento.slice(0, 7)
  const registros = await lerRegistrosDoAcerto(buscar, funcionarioId, competencia)
  return {
    registros,
    ponto: await lerRegistrosCom(buscar, periodoDoPonto(competencia, registros.fechadas), funcionarioId),
    diasQueFaltou: await lerDiasQueFaltou(buscar, funcionarioId),
    pontoDeAntes: await lerPontoDaPessoa(buscar, periodoPagoNoutroSistema(registros, desligamento), funcionarioId),
    biblioteca: await de.buscar<ConvencaoDaBiblioteca>('convencoes', {}),
  }
}
