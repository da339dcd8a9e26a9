import { onde } from '@nuvem/cliente/banco'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { estadoDasLeituras } from '@/financeiro/periodo/leituras'
import { periodoDasNoites } from '@/rondas/programar/rondaProgramacao'
import { usePainel } from '../../quadro/chao/usePainel'

/** As rondas ativas do recorte; nulas enquanto não se sabe quais são. */
export function useRondasDoRecorte() {
  const { postoNaEmpresa, leitura } = usePainel()
  const lidas = useColecaoConferida('rondas')
  const estado = estadoDasLeituras(lidas, leitura)
  const rondas =
    !postoNaEmpresa || estado.erro || estado.carregando
      ? null
      : lidas.data.filter(ronda => ronda.status === 'Ativo' && postoNaEmpresa(ronda))
  return { rondas, leitura: estado, motivo: lidas.error ? 'Não consegui ler o cadastro de rondas.' : undefined }
}

/** Com as execuções de hoje e as da noite que começou ontem. */
export function useVoltasDoRecorte() {
  const { hoje } = usePainel()
  const { rondas, leitura, motivo } = useRondasDoRecorte()
  const { de, ate } = periodoDasNoites(hoje)
  const lidas = useColecaoConferida('rondas_execucoes', onde('data', '>=', de), onde('data', '<=', ate))
  const estado = estadoDasLeituras(leitura, lidas)
  const voltas = rondas && !estado.erro && !estado.carregando ? { rondas, execucoes: lidas.data } : null
  return { voltas, leitura: estado, motivo: motivo ?? 'Não consegui ler as execuções de ronda do dia.' }
}
