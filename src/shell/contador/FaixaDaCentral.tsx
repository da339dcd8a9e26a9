/*
 * Shows a strip when the accountant's mark yields a state, with buttons to request an adjustment
 * or see earlier requests. One `janela` value decides which window is open, so the two never
 * appear together. A separate notice listens on `window` for fields the last save kept unchanged.
 */
import { Suspense, useEffect, useState } from 'react'
import { EVENTO_CAMPOS_MANTIDOS } from '@/data/contador/gravacaoComATrava'
import { type NomeDoAlcance, rotularCampos } from '@/data/contador/mapeamentos'
import { estadoDaFaixa, SOLICITAR_AJUSTE } from '@/data/contador/seloDoCampo'
import { useMarcaDaCentral } from '@/data/contador/useMarcaDaCentral'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { useSalas } from '../inicio/salas'

/**
 * It hears events while mounted, and the strip mounts it only when there is a state to show. Each
 * valid event replaces the labels of the one before.
 */
function CamposMantidos() {
  const [rotulos, setRotulos] = useState<string[]>([])
  useEffect(() => {
    function ouvir(evento: Event) {
      // The listener is typed for a plain `Event`, so the detail is checked first; if `campos` is
      // not an array, the current notice stays.
      const campos: unknown = (evento as CustomEvent).detail?.campos
      if (Array.isArray(campos)) setRotulos(rotularCampos(campos))
    }
    window.addEventListener(EVENTO_CAMPOS_MANTIDOS, ouvir)
    return () => window.removeEventListener(EVENTO_CAMPOS_MANTIDOS, ouvir)
  }, [])
  if (!rotulos.length) return null
  const nomes = rotulos.map(rotulo => `"${rotulo}"`).join(', ')
  // Both halves of the sentence must agree in number: one label gives "o campo "A" é" and "foi
  // mudado", two give "os campos "A", "B" são" and "foram mudados".
  const [campos, mudados] =
    rotulos.length === 1 ? [`o campo ${nomes} é`, 'foi mudado'] : [`os campos ${nomes} são`, 'foram mudados']
  return (
    <p role="status" data-campos-mantidos="" className="text-sm text-amber-800">
      {`Na última gravação, ${campos} do contador e não ${mudados} por esta tela — para mudar, use "${SOLICITAR_AJUSTE}".`}
    </p>
  )
}

export function FaixaDaCentral({ alcance, tela }: { alcance: NomeDoAlcance; tela: string }) {
  const faixa = estadoDaFaixa(useMarcaDaCentral())
  // Either piece may be absent, so its window is rendered only when the component is there.
  const { pedidoAoContador: JanelaDoPedido, pedidosAoContador: JanelaMeusPedidos } = useSalas().pecas ?? {}
  const [janela, setJanela] = useState<'pedido' | 'meus' | null>(null)
  if (!faixa) return null
  const fechar = () => setJanela(null)
  return (
    <div data-estado-da-central={faixa.estado} className="flex flex-col gap-1.5 print:hidden">
      <Aviso
        gravidade="info"
        acoes={
          <>
            <Botao variante="escritorio" onClick={() => setJanela('pedido')}>
              {SOLICITAR_AJUSTE}
            </Botao>
            <button
              type="button"
              onClick={() => setJanela('meus')}
              className="alvo rounded-md px-1 font-medium text-marca-700 hover:underline"
            >
              Meus pedidos
            </button>
          </>
        }
      >
        {faixa.texto}
      </Aviso>
      <CamposMantidos />
      <Suspense>
        {janela === 'pedido' && JanelaDoPedido && <JanelaDoPedido alcance={alcance} tela={tela} aoFechar={fechar} />}
        {janela === 'meus' && JanelaMeusPedidos && <JanelaMeusPedidos aoFechar={fechar} />}
      </Suspense>
    </div>
  )
}
