/*
 * Tells screens whether the prestador's INSS discount is in force, combining the state of the
 * central with a switch read from a config document.
 */
import { situacaoDaCentral } from '@/data/contador/marcaDaCentral'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import { CONFIG_DO_RECIBO, chaveDoReciboLigada } from './chaveDoRecibo'

/** Se o pagamento das diárias desconta o INSS do prestador; sem contador ligado ao ambiente, nem se pergunta. */
export function useReciboDoPrestador() {
  const estado = situacaoDaCentral(useAuth().orgMeta?.centralContador)
  const semCentral = estado === 'semCentral'
  // The hook is called even without a central, since React needs the same hooks on each render;
  // only the collection changes.
  const { data, carregando, erro } = useDoc<{ id: string; ligada?: boolean }>(
    semCentral ? semColecao : 'config',
    CONFIG_DO_RECIBO,
  )
  const pronta = semCentral || !carregando
  // Loading or a read error counts as off, so check pronta and erro before taking false as an
  // answer.
  const chaveLigada = pronta && !erro && chaveDoReciboLigada(data)
  const ligado = chaveLigada && estado === 'ligada'
  const espera = estadoDasLeituras({ carregando: !pronta, erro })
  return { estado, chaveLigada, ligado, naFicha: ligado, pronta, erro, espera }
}
