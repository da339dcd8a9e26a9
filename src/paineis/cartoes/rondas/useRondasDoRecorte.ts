import { onde } from '@nuvem/cliente/banco'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { periodoDasNoites } from '@/rondas/programar/rondaProgramacao'
import { leituraDosCadastros, usePainel } from '../../quadro/chao/usePainel'

/** As rondas ativas do recorte; nulas enquanto não se sabe quais são. */
export function useRondasDoRecorte() {
  const painel = usePainel()
  const { postoNaEmpresa } = painel
  const lidas = useColecaoConferida('rondas')
  const estado = estadoDasLeituras(lidas, leituraDosCadastros(painel))
  const rondas =
    !postoNaEmpresa || estado.erro || estado.carregando
      ? null
      : lidas.data.filter(ronda => ronda.status === 'Ativo' && postoNaEmpresa(ronda))
  return { rondas, leitura: estado, motivo: lidas.erro ? 'Não consegui ler o cadastro de rondas.' : undefined }
}

/** Com as execuções de hoje, as da noite que começou ontem e as que, num posto de 24 horas, estão abertas há dias. */
export function useVoltasDoRecorte() {
  const { hoje } = usePainel()
  const { rondas, leitura, motivo } = useRondasDoRecorte()
  const { de, ate } = periodoDasNoites(hoje)
  const dasNoites = useColecaoConferida('rondas_sem_trilha', onde('data', '>=', de), onde('data', '<=', ate))
  const abertas = useColecaoConferida('rondas_sem_trilha', onde('status', '==', 'em_andamento'))
  const estado = estadoDasLeituras(leitura, dasNoites, abertas)
  const voltas =
    rondas && !estado.erro && !estado.carregando
      ? { rondas, execucoes: [...mapaPorId([...abertas.data, ...dasNoites.data]).values()] }
      : null
  return { voltas, leitura: estado, motivo: motivo ?? 'Não consegui ler as execuções de ronda do dia.' }
}
