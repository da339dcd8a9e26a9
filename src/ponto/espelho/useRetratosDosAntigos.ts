import { useEffect } from 'react'
import { COLECAO_DOCUMENTOS_PUBLICADOS, type DocumentoPublicado } from '@/comunicacao/publicados/publicado'
import { guardarRetratos } from '@/comunicacao/publicados/publicarNoPortal'
import type { RespostaDoPublicado } from '@/comunicacao/publicados/respostas'
import { lerDocumentoAtual } from '@/data/gravacao/leituraAnterior'
import { emFatias } from '@/data/trabalho/emFatias'
import { montarEspelho } from './papel/espelho'
import { retratoDoPapel } from './retratoDoMes'
import { type EspelhosDoMes, lerEspelhoDaPessoa } from './useEspelhosDoMes'

const POR_VEZ = 50

type Antigo = Pick<RespostaDoPublicado, 'id' | 'funcionarioId'>

async function retratoDoAntigo({ id, funcionarioId }: Antigo, espelhos: EspelhosDoMes) {
  const linha = espelhos.linhas.find(({ func }) => func.id === funcionarioId)
  const guardado = linha && ((await lerDocumentoAtual(COLECAO_DOCUMENTOS_PUBLICADOS, id)) as DocumentoPublicado | null)
  if (!guardado) return []
  const { params, retrato } = await lerEspelhoDaPessoa(linha.func, espelhos)
  return [{ id, retrato: retratoDoPapel(espelhos.mes, guardado.html, { papel: montarEspelho(params), retrato }) }]
}

/** Os espelhos publicados antes de se guardar o retrato ganham-no do próprio papel, uma vez só. */
export function useRetratosDosAntigos(
  publicados: readonly RespostaDoPublicado[],
  espelhos: EspelhosDoMes,
  podePublicar: boolean,
): void {
  const semRetrato = ({ retrato, referencia }: RespostaDoPublicado) => !retrato && referencia === espelhos.mes
  const porGuardar = podePublicar ? publicados.filter(semRetrato).slice(0, POR_VEZ) : []
  // A lista vem outra a cada resposta que chega; o trabalho só recomeça quando há outros por guardar.
  const quais = JSON.stringify(porGuardar.map(({ id, funcionarioId }) => ({ id, funcionarioId })))
  useEffect(() => {
    const antigos = JSON.parse(quais) as Antigo[]
    if (!antigos.length) return
    const controle = new AbortController()
    emFatias(antigos, antigo => retratoDoAntigo(antigo, espelhos), { sinal: controle.signal })
      .then(retratos => guardarRetratos(retratos.flat()))
      // Sem eles, a tela diz o que dizia; a próxima visita tenta outra vez.
      .catch(() => {})
    return () => controle.abort()
  }, [quais, espelhos])
}
