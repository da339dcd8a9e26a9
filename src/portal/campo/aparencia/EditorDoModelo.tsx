/*
 * Edits a company model as a set of differences from a ready theme. Each control shows the model's
 * own value or, failing that, the one from the base, and reports only the changed field through
 * aoMudar. It keeps no state, so each edit returns through the modelo prop.
 */
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { MAIOR_NOME, MAIOR_RAIO, type ModeloDeAparencia } from './aparencia'
import { CampoDeCor } from './CampoDeCor'
import { CORES_QUE_SE_TROCAM, type CorQueSeTroca } from './tema'
import { temaPronto, temasProntos } from './temasProntos'

const ROTULOS: Readonly<Record<CorQueSeTroca, string>> = {
  acento: 'Botões e destaques',
  topo: 'Barra do alto',
  barra: 'Barra de baixo',
  fundo: 'Fundo da tela',
  cartao: 'Cartões',
}

interface Props {
  modelo: ModeloDeAparencia
  daMarca: readonly { rotulo: string; cor: string }[]
  /**
   * Gets only the fields that changed; the parent merges them into the model.
   */
  aoMudar: (mudanca: Partial<ModeloDeAparencia>) => void
}

export function EditorDoModelo({ modelo, daMarca, aoMudar }: Props) {
  // modelo.base must be the id of a ready theme, since the fallback colours and radius below are
  // read from it.
  const pronto = temaPronto(modelo.base)!
  // Takes the colour out of the set and puts it back only if there is a new one. From { acento:
  // '#DC2626', topo: '#0B2545' }, a null for acento leaves { topo: '#0B2545' }, and acento follows
  // the base again.
  const trocarCor = (chave: CorQueSeTroca, cor: string | null) => {
    const { [chave]: _, ...outras } = modelo.cores
    aoMudar({ cores: cor ? { ...outras, [chave]: cor } : outras })
  }
  // A null radius means the base's radius, while 0 is a real choice of square corners; that is why
  // ?? and a comparison with null are used. Changing the base keeps the model's own colours and
  // radius and replaces only what was inherited.
  return (
    <div className="flex flex-col gap-5">
      <CampoForm label="Nome do modelo">
        <CampoTexto value={modelo.nome} maxLength={MAIOR_NOME} aoMudar={nome => aoMudar({ nome })} />
      </CampoForm>
      <CampoForm label="A partir de" hint="As cores que você não trocar são as dele.">
        <Selecao value={modelo.base} opcoes={temasProntos} aoEscolher={base => aoMudar({ base })} />
      </CampoForm>
      {CORES_QUE_SE_TROCAM.map(chave => (
        <CampoDeCor
          key={chave}
          rotulo={ROTULOS[chave]}
          valor={modelo.cores[chave] ?? pronto.cor[chave]}
          padrao={pronto.cor[chave]}
          daMarca={daMarca}
          aoMudar={cor => trocarCor(chave, cor)}
        />
      ))}
      <div className="flex flex-wrap items-end gap-2">
        <CampoForm label={`Cantos arredondados: ${modelo.raio ?? pronto.raio}`} className="w-64">
          <input
            type="range"
            max={MAIOR_RAIO}
            value={modelo.raio ?? pronto.raio}
            onChange={({ target }) => aoMudar({ raio: Number(target.value) })}
            className="alvo w-full accent-marca-600"
          />
        </CampoForm>
        {modelo.raio !== null && (
          <Botao variante="fantasma" onClick={() => aoMudar({ raio: null })}>
            Usar os do tema pronto
          </Botao>
        )}
      </div>
      <LinhaDeMarcar checked={modelo.mostrarLogo} aoMudar={mostrarLogo => aoMudar({ mostrarLogo })}>
        Mostrar a logo da empresa no alto
      </LinhaDeMarcar>
    </div>
  )
}
