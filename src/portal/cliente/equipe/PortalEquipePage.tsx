/*
 * Joins the live map, the list of who is on duty and the movement panel for one client. The page
 * first settles which client it is; EquipeDoCliente then asks the server for the team every 30
 * seconds while the page is visible and hands the same posts and the same clock to its children. A
 * path chosen in the panel reaches the map through movimentacao, which is held here for both.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import { useAgora } from '@/data/calendario/useAgora'
import { useLeitura } from '@/data/leituras/useLeitura'
import { useRepetirEnquantoVisivel } from '@/data/leituras/useRepetirEnquantoVisivel'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { EscolhaOCliente } from '../EscolhaOCliente'
import type { EquipeDoPosto } from '../tipos'
import { useQualCliente } from '../useQualCliente'
import { EquipeAgora } from './EquipeAgora'
import { MapaDosPostos } from './MapaDosPostos'
import { Movimentacao } from './Movimentacao'
import { useMovimentacao } from './useMovimentacao'

/**
 * The import is used as a type alone and disappears on compilation, so the server's code does not
 * come into the browser with it.
 */
const buscarEquipeAoVivo = noServidor<typeof import('../servidor/portalEquipeAoVivo.funcao')>('portalEquipeAoVivo')

/** Os telefones dizem onde estão a cada meio minuto. */
const ENTRE_LEITURAS_MS = 30_000
const COR_PADRAO = '#4f46e5'
/**
 * One fixed list for the time before the first answer. A new [] on each render would look like a
 * change of postos and rerun the map's effects.
 */
const NENHUM: readonly EquipeDoPosto[] = []

/** Quem está de serviço nos postos de um cliente, e por onde andou. */
export function PortalEquipePage() {
  const { clienteId, pedido, filtros } = useQualCliente()
  return (
    <Pagina>
      <TituloDaPagina />
      {filtros.length > 0 && <FiltrosDaLista filtros={filtros} />}
      {clienteId ? <EquipeDoCliente key={clienteId} pedido={pedido} /> : <EscolhaOCliente />}
    </Pagina>
  )
}

/**
 * It is mounted with clienteId as its key, so changing client starts over: counter, chosen path
 * and map framing do not carry over from the previous one.
 */
function EquipeDoCliente({ pedido }: { pedido: { clienteId?: string } }) {
  const agora = useAgora()
  const identidade = useIdentidadeVisual()
  // The number of the current reading. It serves as the reading's key, so going from 0 to 1 is
  // what asks the server again.
  const [vez, setVez] = useState(0)
  const { anterior, ultimoValor } = useLeitura(String(vez), () => buscarEquipeAoVivo(pedido))
  useRepetirEnquantoVisivel(true, () => setVez(antes => antes + 1), ENTRE_LEITURAS_MS)
  // Kept above both the map and the panel: the map takes caminho, the panel takes the rest.
  const movimentacao = useMovimentacao()
  // A failed reading shows a warning, but does not by itself hide the team: the list and the map
  // depend on ultimoValor alone.
  const postos = ultimoValor ?? NENHUM

  return (
    <>
      {anterior?.erro && <Aviso gravidade="impede">{mensagemDeErro(anterior.erro, 'ver a equipe dos postos')}</Aviso>}
      <div className="grid items-start gap-4 xl:grid-cols-[minmax(0,1fr)_25rem]">
        <div className="min-w-0 xl:sticky xl:top-4">
          <MapaDosPostos
            postos={postos}
            agora={agora}
            cor={identidade.corPrimaria || COR_PADRAO}
            caminho={movimentacao.caminho}
          />
        </div>
        <div className="flex min-w-0 flex-col gap-4">
          {ultimoValor ? (
            <EquipeAgora postos={postos} agora={agora} />
          ) : (
            !anterior?.erro && <Esqueleto linhas={5} altura="h-12" />
          )}
          {postos.length > 0 && (
            <Movimentacao
              postos={postos}
              pedido={pedido}
              marca={marcaDaIdentidade(identidade)}
              movimentacao={movimentacao}
            />
          )}
        </div>
      </div>
    </>
  )
}
