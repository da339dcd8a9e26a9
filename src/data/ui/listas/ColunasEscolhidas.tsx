/*
 * Draws a button that opens a panel of checkboxes, one for each optional column of a list. The
 * choice itself lives in estado, which both components read; only whether the panel is open is
 * kept here. A checkbox takes effect at once and leaves the panel open, while going back to the
 * default also closes it.
 */
import { Columns3 } from 'lucide-react'
import { useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { LinhaDeMarcar } from '../formulario/linhas'
import { useCamada, useFocoDeVolta } from '../janelas/camadas'
import { ListaFlutuante } from '../janelas/ListaFlutuante'
import { Botao } from '../pagina/Botao'
import type { EscolhaDeColunas } from './useColunasEscolhidas'

/**
 * Mounted only while the panel is open, so its hooks start afresh at each opening.
 */
function Opcoes({ estado, fechar }: { estado: EscolhaDeColunas; fechar: () => void }) {
  const painel = useRef<HTMLFieldSetElement>(null)
  useCamada(painel, fechar)
  useFocoDeVolta()
  function restaurar() {
    estado.restaurar()
    fechar()
  }
  return (
    <fieldset ref={painel} aria-label="Mostrar nesta lista" className="flex min-h-0 flex-col">
      <p className="px-3 pt-3 text-xs font-semibold text-slate-600">Mostrar nesta lista</p>
      <div className="min-h-0 overflow-y-auto px-3">
        {estado.opcionais.map(({ key, header, dica }) => (
          <LinhaDeMarcar
            key={key}
            checked={!estado.escondidas.has(key)}
            aoMudar={() => estado.alternar(key)}
            detalhe={dica}
          >
            {header}
          </LinhaDeMarcar>
        ))}
      </div>
      <Botao variante="fantasma" className="m-1" onClick={restaurar}>
        Voltar ao padrão
      </Botao>
    </fieldset>
  )
}

export function ColunasEscolhidas({ estado }: { estado: EscolhaDeColunas }) {
  const botao = useRef<HTMLButtonElement>(null)
  const [aberto, setAberto] = useState(false)
  // Shared by the restore button, the layer hook and the full-screen button in document.body.
  // ListaFlutuante gets no aoApertarFora here, so a press outside closes through that button.
  const fechar = () => setAberto(false)
  // If filtrar keeps 3 of 5 optional columns, the button reads "Colunas · 3 de 5" and gains a
  // ring; with all 5 kept it shows neither count nor ring.
  const visiveis = estado.filtrar(estado.opcionais).length
  const total = estado.opcionais.length
  return (
    <>
      <Botao
        ref={botao}
        variante="escritorio"
        title="Escolher quais colunas aparecem nesta lista (vale só para você)"
        aria-expanded={aberto}
        icone={<Columns3 aria-hidden size={14} />}
        className={visiveis < total ? 'ring-2 ring-marca-300' : undefined}
        onClick={() => setAberto(!aberto)}
      >
        Colunas{visiveis < total && ` · ${visiveis} de ${total}`}
      </Botao>
      {aberto && (
        <>
          {/* O toque que fecha não abre a linha que está embaixo. */}
          {createPortal(
            <button
              type="button"
              tabIndex={-1}
              aria-label="Fechar"
              onClick={fechar}
              className="camada-lista fixed inset-0"
            />,
            document.body,
          )}
          <ListaFlutuante ancora={botao}>
            <Opcoes estado={estado} fechar={fechar} />
          </ListaFlutuante>
        </>
      )}
    </>
  )
}
