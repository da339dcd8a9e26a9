/*
 * Edits the fill, border and corners of an element's box. The border thickness has two controls, a
 * field in points and a slider in the stored unit, and both go through engrossar, so either one
 * can also supply a missing border colour.
 */
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import type { ElementoDoCracha, ModeloDeCracha } from '../tipos'
import { Cor, Numero } from './controles'
import { dePontos, emPontos } from './pontos'

interface Props {
  modelo: ModeloDeCracha
  elemento: ElementoDoCracha
  /**
   * Continuous edits pass a grupo made of the property and the element id; one-off actions such as
   * removing a colour pass none.
   */
  aoMudar: (campos: Partial<ElementoDoCracha>, grupo?: string) => void
  semFundo?: string
  comCantos?: boolean
}

/**
 * Limits the slider only, in the stored unit. The points field has no upper limit.
 */
const ESPESSURA_MAXIMA = 4

/**
 * Keeps one decimal with a comma, so 2 reads '2,0'.
 */
const umaCasa = (n: number) => n.toLocaleString('pt-BR', { minimumFractionDigits: 1, maximumFractionDigits: 1 })

export function PainelDaCaixa({ modelo, elemento, aoMudar, semFundo, comCantos = true }: Props) {
  const { id, preenchimento, corBorda, espessuraBorda, raio } = elemento
  // Uma borda sem cor não se vê: quem lhe dá grossura a quer ver.
  const engrossar = (espessura: number) =>
    aoMudar({ espessuraBorda: espessura, ...(espessura > 0 && !corBorda && { corBorda: '#0f172a' }) }, `eb-${id}`)
  // Conversion depends on the model, so both directions must use the same one.
  const pontos = emPontos(espessuraBorda, modelo)
  // A shape gets no aoTirar, so its fill can be changed here but not removed.
  const tirarFundo = elemento.tipo === 'forma' ? {} : { aoTirar: () => aoMudar({ preenchimento: null }) }
  return (
    <div className="grid grid-cols-2 gap-x-3 gap-y-3">
      <Cor
        rotulo="Fundo"
        valor={preenchimento}
        aoMudar={cor => aoMudar({ preenchimento: cor }, `pre-${id}`)}
        {...tirarFundo}
        {...(semFundo && { semCor: semFundo })}
      />
      <Cor
        rotulo="Cor da borda"
        valor={corBorda}
        aoMudar={cor => aoMudar({ corBorda: cor }, `cb-${id}`)}
        aoTirar={() => aoMudar({ corBorda: null })}
        semCor="sem borda"
      />
      <Numero
        rotulo="Grossura da borda"
        unidade="pt"
        valor={pontos}
        minimo={0}
        passo={0.5}
        aoMudar={novos => engrossar(dePontos(novos, modelo))}
      />
      <CampoForm label={`${umaCasa(pontos)} pt`}>
        <input
          type="range"
          aria-label="Grossura da borda"
          min={0}
          max={ESPESSURA_MAXIMA}
          step={0.05}
          value={espessuraBorda}
          onChange={({ target }) => engrossar(Number(target.value))}
          className="alvo w-full accent-marca-600"
        />
      </CampoForm>
      {comCantos && (
        <Numero
          rotulo="Cantos arredondados"
          valor={raio}
          minimo={0}
          passo={0.5}
          aoMudar={novo => aoMudar({ raio: novo }, `raio-${id}`)}
        />
      )}
    </div>
  )
}
