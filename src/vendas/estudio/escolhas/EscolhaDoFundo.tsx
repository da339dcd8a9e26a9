/*
 * Lets the user choose a slide's background and adjust it. The component keeps no state: the
 * current background comes in as fundo, and each change goes out through aoMudar as a whole new
 * object, which is expected back as the next fundo. Its t field decides which button is pressed
 * and which controls appear under the row. A photo takes a different route from the other kinds,
 * through the upload button.
 */
import { estiloDaAba } from '@/data/ui/pagina/estiloDasAbas'
import { Deslizante } from '@/documentos/editor/controles'
import type { FundoDoSlide, TemaResolvido } from '../../apresentacao/tipos'
import { BotaoDeImagem } from './BotaoDeImagem'

/**
 * The Record type makes the compiler ask for a label whenever a new kind is added to FundoDoSlide.
 * The key order is also the order of the buttons on screen.
 */
const ESPECIES: Readonly<Record<FundoDoSlide['t'], string>> = {
  tema: 'Do tema',
  marca: 'Cor da empresa',
  escuro: 'Escuro',
  cor: 'Outra cor',
  gradiente: 'Degradê',
  imagem: 'Foto',
}

interface Props {
  fundo: FundoDoSlide
  tema: TemaResolvido
  aoMudar: (fundo: FundoDoSlide) => void
}

const SeletorDeCor = ({
  rotulo,
  valor,
  aoMudar,
}: {
  rotulo: string
  /**
   * A native colour input accepts only the #rrggbb form and shows black for anything else.
   */
  valor: string
  aoMudar: (cor: string) => void
}) => (
  <input
    type="color"
    aria-label={rotulo}
    title={rotulo}
    value={valor}
    onChange={({ target }) => aoMudar(target.value)}
    className="alvo-quadrado cursor-pointer rounded-md border border-slate-300 bg-white p-1"
  />
)

export function EscolhaDoFundo({ fundo, tema, aoMudar }: Props) {
  // There is no check for the kind already in use, so pressing it again restores the starting
  // values: a gradient turned to 90 degrees goes back to 135 and to the theme's two colours.
  function escolher(especie: FundoDoSlide['t']) {
    if (especie === 'cor') aoMudar({ t: 'cor', cor: tema.sup })
    else if (especie === 'gradiente') aoMudar({ t: 'gradiente', de: tema.prim, para: tema.escuro, angulo: 135 })
    // A foto só entra quando é escolhida, no botão ao lado.
    else if (especie !== 'imagem') aoMudar({ t: especie })
  }
  // Gradient and photo controls spread fundo and replace one field, so the angle survives a colour
  // change. Sending another photo builds a new object instead, and its escurecer starts again at
  // 45.
  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-1">
        {(Object.keys(ESPECIES) as FundoDoSlide['t'][]).map(especie => (
          <button
            key={especie}
            type="button"
            aria-pressed={fundo.t === especie}
            onClick={() => escolher(especie)}
            className={`${estiloDaAba(fundo.t === especie)} border border-slate-200 aria-pressed:border-marca-600`}
          >
            {ESPECIES[especie]}
          </button>
        ))}
        <BotaoDeImagem
          variante="escritorio"
          rotulo={fundo.t === 'imagem' ? 'Trocar a foto de fundo' : 'Foto de fundo'}
          aoEnviar={id => aoMudar({ t: 'imagem', id, escurecer: 45 })}
        />
      </div>
      {fundo.t === 'cor' && (
        <SeletorDeCor rotulo="Cor do fundo" valor={fundo.cor} aoMudar={cor => aoMudar({ t: 'cor', cor })} />
      )}
      {fundo.t === 'gradiente' && (
        <>
          <div className="flex gap-2">
            <SeletorDeCor rotulo="De" valor={fundo.de} aoMudar={de => aoMudar({ ...fundo, de })} />
            <SeletorDeCor rotulo="Para" valor={fundo.para} aoMudar={para => aoMudar({ ...fundo, para })} />
          </div>
          <Deslizante
            rotulo="Ângulo"
            sufixo="°"
            minimo={0}
            maximo={360}
            valor={fundo.angulo}
            aoMudar={angulo => aoMudar({ ...fundo, angulo })}
          />
        </>
      )}
      {fundo.t === 'imagem' && (
        <Deslizante
          rotulo="véu"
          sufixo="%"
          minimo={0}
          maximo={90}
          valor={fundo.escurecer}
          aoMudar={escurecer => aoMudar({ ...fundo, escurecer })}
        />
      )}
    </div>
  )
}
