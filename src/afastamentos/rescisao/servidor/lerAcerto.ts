import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import type { Dia } from '@/data/calendario/dias'
import { periodoDoPonto } from '@/folha/calculo/registrosDaFolha'
import { abrirDiarias, buscaDasDiarias } from '@/ponto/frequencia/diariasReunidas'
import { type Buscar, lerRegistrosCom } from '@/ponto/frequencia/registrosDoPonto'
import { lerDiasQueFaltou } from '../../lerDiasQueFaltou'
import type { LeituraDoAcerto } from '../apurarAcerto'
import { periodoPagoNoutroSistema, SEM_PONTO_DE_ANTES } from '../mediaPeloPonto'
import { lerRegistrosDoAcerto } from '../registrosDoAcerto'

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
  const deAntes = periodoPagoNoutroSistema(registros, desligamento)
  return {
    registros,
    ponto: await lerRegistrosCom(buscar, periodoDoPonto(competencia, registros.fechadas), funcionarioId),
    diasQueFaltou: await lerDiasQueFaltou(buscar, funcionarioId),
    pontoDeAntes: deAntes
      ? {
          batidas: (await lerRegistrosCom(buscar, deAntes, funcionarioId)).pontos.get(funcionarioId) ?? [],
          diarias: abrirDiarias(await buscar(buscaDasDiarias(deAntes, funcionarioId))).get(funcionarioId) ?? [],
        }
      : SEM_PONTO_DE_ANTES,
    biblioteca: await de.buscar<ConvencaoDaBiblioteca>('convencoes', {}),
  }
}
