/*
 * Edits the label of one card element: its text, colour, size, weight and capitals. A null in a
 * label field means that no own value is set, so the control shows the fallback worked out here,
 * while an edit stores an explicit value through aoMudar. The signature has fallbacks of its own,
 * and other fields take theirs from the catalogue and from the element's text.
 */
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { campoDoCatalogo } from '../modelo/catalogoDeCampos'
import type { ElementoDoCracha, ModeloDeCracha } from '../tipos'
import { Cor, Numero } from './controles'
import { PESOS } from './pesos'
import { dePontos, emPontos } from './pontos'

interface Props {
  modelo: ModeloDeCracha
  elemento: ElementoDoCracha
  /**
   * Takes just the fields that change. Typing, colour and size edits also pass a grupo built from
   * the element id; single choices such as the weight pass none.
   */
  aoMudar: (campos: Partial<ElementoDoCracha>, grupo?: string) => void
}

/**
 * Clears the look of the label but not rotulo, so the reset button keeps the wording.
 */
const COMO_O_TEXTO = { rotuloCor: null, rotuloTamanho: null, rotuloPeso: null, rotuloMaiusculas: null }

export function PainelDoRotulo({ modelo, elemento, aoMudar }: Props) {
  const { id, campo, rotulo, rotuloCor, rotuloTamanho, rotuloPeso, rotuloMaiusculas, tamanho, maiusculas } = elemento
  const daAssinatura = campo === 'assinatura'
  // An empty string is a real value for rotulo and stays empty; this default shows only when
  // rotulo is null or undefined. The signature is tested first, so it never reaches the catalogue
  // lookup.
  const deSempre = daAssinatura ? 'Autenticado pela empresa' : campoDoCatalogo(campo!).rotulo
  // Sizes are a percentage of the card height, so the signature's 1.4 mm has to be converted: on a
  // card 70 mm high it becomes 2. The field then shows the percentage in points through emPontos,
  // and dePontos turns the typed points back.
  const tamanhoDeSempre = daAssinatura ? (1.4 / modelo.alturaMm) * 100 : tamanho
  return (
    <div className="grid grid-cols-2 gap-x-3 gap-y-3">
      <CampoForm label={`Texto do rótulo${daAssinatura ? ' (vazio = sem legenda)' : ''}`} className="col-span-2">
        <CampoTexto value={rotulo ?? deSempre} aoMudar={texto => aoMudar({ rotulo: texto }, `rotulo-${id}`)} />
      </CampoForm>
      <Cor
        rotulo="Cor do rótulo"
        valor={rotuloCor}
        aoMudar={cor => aoMudar({ rotuloCor: cor }, `rcor-${id}`)}
        aoTirar={() => aoMudar({ rotuloCor: null })}
        semCor={daAssinatura ? 'a da linha' : 'a do texto, mais clara'}
      />
      <Numero
        rotulo="Tamanho do rótulo"
        unidade="pt"
        valor={emPontos(rotuloTamanho ?? tamanhoDeSempre, modelo)}
        minimo={2}
        passo={0.5}
        aoMudar={pontos => aoMudar({ rotuloTamanho: dePontos(pontos, modelo) }, `rtam-${id}`)}
      />
      <CampoForm label="Peso do rótulo">
        <Selecao
          opcoes={PESOS}
          value={String(rotuloPeso ?? 700)}
          aoEscolher={peso => aoMudar({ rotuloPeso: Number(peso) })}
        />
      </CampoForm>
      <LinhaDeMarcar
        checked={rotuloMaiusculas ?? (daAssinatura || maiusculas)}
        aoMudar={marcado => aoMudar({ rotuloMaiusculas: marcado })}
        className="self-end"
      >
        MAIÚSCULAS
      </LinhaDeMarcar>
      {(rotuloCor !== null || rotuloTamanho !== null || rotuloPeso !== null) && (
        <Botao variante="fantasma" className="col-span-2 justify-self-start" onClick={() => aoMudar(COMO_O_TEXTO)}>
          Voltar o rótulo ao padrão
        </Botao>
      )}
    </div>
  )
}
