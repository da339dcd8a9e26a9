/*
 * Flattens every observation of every visit into one list, newest first by comparing the `em`
 * strings, and copies onto each one the route's date and supervisor so it can be shown alone.
 */
import { type ExecucaoVisita, fotosDoItem } from '../../visitar/visitaEstado'
import { fotoEhDaVisita } from '../../visitar/visitaPainel'

export interface AchadoDaSupervisao {
  execId: string
  postoId: string
  data: string
  em: string
  supervisorNome: string
  texto: string
  /**
   * First photo that fotoEhDaVisita accepts for this execId; null when there is none.
   */
  foto: string | null
}

/** O que os supervisores apontaram, do mais novo ao mais antigo. */
export const achadosDasVisitas = (execucoes: readonly ExecucaoVisita[]): AchadoDaSupervisao[] =>
  execucoes
    .flatMap(({ id: execId, data, supervisorNome, visitas }) =>
      visitas.flatMap(({ postoId, observacoes = [] }) =>
        observacoes.map(achado => ({
          execId,
          postoId,
          data,
          em: achado.em,
          supervisorNome,
          texto: achado.texto,
          foto: fotosDoItem(achado).find(caminho => fotoEhDaVisita(caminho, execId)) ?? null,
        })),
      ),
    )
    .sort((a, b) => b.em.localeCompare(a.em))
