import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import type { RespostaDaColecao } from '@/data/leituras/colecoes'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { indexarPresencasPorEvento } from '@/eventos/noite/contasDaNoite'
import { juntarValoresDoEvento } from '@/eventos/noite/valores'
import { useAuth } from '@/sessao/contexto'
import { classeDoErro } from '@/sessao/erros/classes'
import { ehSoDaTelevisao } from '@/sessao/permissoes/abas'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { usePodeVerValores } from '@/sessao/usePodeVerValores'

/** A televisão da parede só tem a tela dela: ali vale o papel da conta. */
function useAbreOsEventos(): boolean {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const doLogin = ehSoDaTelevisao(permissoes?.modulos ?? []) ? undefined : permissoes
  return podeAbrir(role, 'eventos', doLogin, isSuperAdmin)
}

const recusada = ({ semAcesso, erro }: RespostaDaColecao<unknown>): boolean =>
  !!semAcesso || classeDoErro(erro) === 'permission-denied'

/** As noites de um período, com as presenças; com o dinheiro, só para quem o pode ver. */
export function useAgendaDeEventos(de: Dia, ate: Dia, { comDinheiro = false } = {}) {
  const veValores = usePodeVerValores()
  const abre = useAbreOsEventos() && (!comDinheiro || veValores)
  const noPeriodo = [onde('data', '>=', de), onde('data', '<=', ate)]
  const eventos = useColecaoConferida(abre ? 'eventos' : semColecao, ...noPeriodo)
  const presencas = useColecaoConferida(abre ? 'eventos_presencas' : semColecao, ...noPeriodo)
  const valores = useColecaoConferida(abre && comDinheiro ? 'eventos_valores' : semColecao, ...noPeriodo)
  const noites = useMemo(() => {
    const valoresDe = new Map(valores.data.map(dele => [dele.id, dele]))
    return {
      eventos: eventos.data.map(evento => juntarValoresDoEvento(evento, valoresDe.get(evento.id))),
      presencas: indexarPresencasPorEvento(presencas.data),
    }
  }, [eventos.data, presencas.data, valores.data])
  const leitura = estadoDasLeituras(eventos, presencas, valores)
  return {
    ...noites,
    /** O cartão não tem o que dizer a quem não abre os eventos, nem onde a leitura é recusada. */
    foraDoAlcance: !abre || recusada(eventos) || recusada(presencas),
    leitura,
    motivo: `Não consegui ler a agenda de eventos agora (${leitura.erro?.replace(/\.$/, '')}). O número não é zero — é desconhecido.`,
  }
}
