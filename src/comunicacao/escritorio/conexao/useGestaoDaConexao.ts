import { useDoc } from '@/data/leituras/ganchos'
import { useAuth } from '@/sessao/contexto'
import { cuidaDaConexao } from '../direitos'
import { idDoEstadoDoConector } from '../waQrMotor/conector'

/** Quem mexe na conexão, e se esta pessoa é uma delas. A lista só chega a quem está nela e aos administradores. */
export function useGestaoDaConexao() {
  const { ator } = useAuth()
  const { data, carregando, erro } = useDoc('wa_qr_gestores', idDoEstadoDoConector)
  const lista = data?.uids.length ? data : null
  return { pode: !!ator && !carregando && !erro && cuidaDaConexao(ator, lista), carregando, erro, lista }
}
