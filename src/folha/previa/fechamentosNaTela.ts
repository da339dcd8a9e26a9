import type { Previa } from './tipos'

/** Os fechamentos vivos do mês que a tela mostra; com todas as empresas, `deQuem` diz de qual é cada um. */
export function fechamentosNaTela({ empresaId, fechada, contexto, empresas }: Previa) {
  if (empresaId) return fechada ? [{ fechada, deQuem: undefined }] : []
  return contexto.fechadasDoMes
    .filter(({ reabertaEm }) => !reabertaEm)
    .map(fechada => ({ fechada, deQuem: empresas.find(({ id }) => id === fechada.empresaId)?.nome }))
}
