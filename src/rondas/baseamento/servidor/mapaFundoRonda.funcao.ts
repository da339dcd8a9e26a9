/*
 * Builds the street map that sits behind one ronda's track, returned as an embedded image together
 * with the frame it was drawn for. The execution is looked up under the caller's own read filters;
 * its checkpoints and trail give the positions, the positions give the frame, and the frame gives
 * the centre and zoom sent to the map service. Without a key or a valid position the answer is
 * null, while a map request that fails raises an error.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { posicaoValida } from '@/data/mapa/posicao'
import { contarUsoDasRotas } from '@/data/mapa/vias/servidor/usoDasRotas'
import { umId } from '@/data/servidor/umId'
import { leituraDe } from '@/sessao/permissoes/ator'
import type { ExecucaoRonda } from '../../tipos'
import type { MapaDeFundo } from '../mapasDeFundo'
import { centroDoQuadro, FOLHA_DO_MAPA, quadroDoMapa } from '../quadroDoMapa'

const ENDERECO_PADRAO = 'https://maps.googleapis.com/maps/api/staticmap'
const PRAZO_MS = 15_000
const leitura = leituraDe('rondas_execucoes')

/** As ruas por trás de uma ronda, para o relatório dela; nulo quando o serviço de mapas não está configurado. */
export default funcao({
  entrada: z.object({ execucaoId: umId }),
  quem: leitura.le,
  porPessoa: 300,
  async executar({ execucaoId }, { ator, ajustes, banco }): Promise<MapaDeFundo | null> {
    const { ROTAS_CHAVE: key, MAPA_FUNDO_ENDERECO: endereco } = ajustes.variaveis
    if (!key) return null
    // An id outside what the caller may read finds nothing, and ends as null below just like an
    // execution without positions.
    const [execucao] = await banco.buscar<ExecucaoRonda>(`orgs/${ator.orgId}/rondas_execucoes`, {
      filtros: [[CAMPO_ID, '==', execucaoId], ...leitura.linhas(ator)],
    })
    const posicoes = [...(execucao?.regra?.checkpoints ?? []), ...(execucao?.trilha ?? [])].filter(posicaoValida)
    if (!posicoes.length) return null

    const quadro = quadroDoMapa(posicoes)
    const { lat, lng } = centroDoQuadro(quadro)
    const busca = new URLSearchParams({
      center: `${lat},${lng}`,
      zoom: String(quadro.zoom),
      size: `${FOLHA_DO_MAPA.largura}x${FOLHA_DO_MAPA.altura}`,
      scale: '2',
      format: 'jpg',
      key,
    })
    // Counted before the request leaves, so a call that then fails or times out still counts as
    // one.
    await contarUsoDasRotas(banco, ator.orgId, 1)
    const sinal = AbortSignal.timeout(PRAZO_MS)
    // A broken connection or an expired deadline becomes null here, and so ends in the same error
    // as a bad status.
    const resposta = await fetch(`${endereco || ENDERECO_PADRAO}?${busca}`, { signal: sinal }).catch(() => null)
    const tipo = resposta?.headers.get('content-type') ?? ''
    // The type goes straight into the data URL, so an OK answer that carries something other than
    // a JPEG or PNG is refused as well.
    if (!resposta?.ok || !/^image\/(jpeg|png)$/.test(tipo))
      throw new ErroDaNuvem('unavailable', 'O serviço de mapas não respondeu.')
    return { imagem: `data:${tipo};base64,${Buffer.from(await resposta.arrayBuffer()).toString('base64')}`, quadro }
  },
})
