/*
 * Edits the single loose element chosen on the slide. The controls depend on its tipo, followed by
 * opacity and stacking behind the content, which apply to every kind. Each control reports just
 * the fields it changes to por, which merges them into the element inside the deck through
 * estudio.mudar; the new element then comes back as a prop. Optional flags are stored as true or
 * undefined, never as false, so an unset flag and one switched off read the same.
 */
import type { SyntheticEvent } from 'react'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { ALINHAMENTOS, Deslizante, Escolha, Numero } from '@/documentos/editor/controles'
import type { ContextoDoDeck, ElementoLivre, FormaDoElemento } from '../../apresentacao/tipos'
import { BotaoDeImagem } from '../escolhas/BotaoDeImagem'
import { EscolhaDeCor } from '../escolhas/EscolhaDeCor'
import { EscolhaDeIcone } from '../escolhas/EscolhaDeIcone'
import { formasDoEstudio, temDuasCores } from '../formas'
import { mudarElementos } from '../operacoes'
import type { Estudio } from '../useEstudio'

/**
 * Object keys are strings at run time, so the chosen weight is turned back into a number before it
 * is stored.
 */
const PESOS = { 400: 'Normal', 500: 'Médio', 600: 'Seminegrito', 700: 'Negrito', 800: 'Extranegrito' } as const

/**
 * The keys are the stored values of fonte; the labels are what the user reads.
 */
const FONTES = { titulo: 'Do título', corpo: 'Do texto' }

interface Props {
  estudio: Estudio
  contexto: ContextoDoDeck
  elemento: ElementoLivre
  /**
   * Used by the text element's field alone, for both focus and selection.
   */
  foco: (evento: SyntheticEvent<HTMLInputElement | HTMLTextAreaElement>) => void
}

/** O que se muda no elemento escolhido. */
export function PainelDoElemento({ estudio, contexto: { tema }, elemento, foco }: Props) {
  const { id } = elemento
  // Both ids are taken from the render, so a change keeps aiming at the slide and element it was
  // made on.
  const slideId = estudio.slide.id
  // Merges the given fields over the element as it stands in the deck, leaving the rest alone. The
  // merge is shallow: a nested value such as img must be passed whole. The type parameter lets a
  // call name fields that belong to one kind only, but nothing ties it to the current element, so
  // each call must stay inside the branch for its tipo.
  function por<E extends ElementoLivre>(mudanca: Partial<E>) {
    // Built from the element and the names of the changed fields, not their values. Typing in the
    // text field gives the same key on each keystroke, while a border change on element 'a' gives
    // 'a-borda,espessura'.
    const grupo = `${id}-${Object.keys(mudanca).join()}`
    // The update is a function of the deck, so fields changed since this render are not put back
    // to their old values.
    estudio.mudar(
      deck => mudarElementos(deck, slideId, [id], atual => ({ ...atual, ...mudanca }) as ElementoLivre),
      grupo,
    )
  }
  // Choosing a border colour also fixes the thickness: 0 becomes 4 so that the border can be seen,
  // while 12 stays 12. A line has no fill and its colour cannot be removed, so it gets neither of
  // those options. The icon's stroke is edited in tenths: 1.5 appears to the slider as 15 and is
  // divided by 10 on the way back, with rounding to keep the slider on whole steps, so 1.75 enters
  // as 18. An empty icon choice is ignored, because an icon element needs an icon.
  return (
    <div className="flex flex-col gap-4">
      {elemento.tipo === 'texto' && (
        <>
          <CampoForm label="Texto">
            <CaixaDeTexto
              data-texto-do-elemento
              rows={3}
              maxLength={1500}
              value={elemento.v}
              aoMudar={v => por({ v })}
              onFocus={foco}
              onSelect={foco}
            />
          </CampoForm>
          <div className="grid grid-cols-2 gap-3">
            <Numero
              rotulo="Tamanho"
              minimo={8}
              maximo={400}
              valor={elemento.tamanho}
              aoMudar={tamanho => por({ tamanho })}
            />
            <CampoForm label="Peso">
              <Selecao
                value={elemento.peso}
                opcoes={PESOS}
                aoEscolher={peso => por({ peso: Number(peso) as typeof elemento.peso })}
              />
            </CampoForm>
          </div>
          <Escolha rotulo="Letra" valor={elemento.fonte} opcoes={FONTES} aoMudar={fonte => por({ fonte })} />
          <Escolha
            rotulo="Alinhamento"
            valor={elemento.alinhar}
            opcoes={ALINHAMENTOS}
            aoMudar={alinhar => por({ alinhar })}
          />
          <LinhaDeMarcar checked={elemento.italico} aoMudar={italico => por({ italico })}>
            Itálico
          </LinhaDeMarcar>
          <EscolhaDeCor
            rotulo="Cor"
            valor={elemento.cor}
            tema={tema}
            nomes={['tema', 'prim', 'acento', 'texto2', 'claro', 'escuro']}
            aoMudar={cor => por({ cor })}
          />
        </>
      )}
      {elemento.tipo === 'forma' && (
        <>
          <CampoForm label="Forma">
            <Selecao
              value={elemento.forma}
              opcoes={formasDoEstudio}
              aoEscolher={forma => por({ forma: forma as FormaDoElemento })}
            />
          </CampoForm>
          {elemento.forma !== 'linha' && (
            <EscolhaDeCor
              rotulo="Preenchimento"
              valor={elemento.preenchimento}
              tema={tema}
              aoMudar={preenchimento => por({ preenchimento })}
              aoTirar={() => por({ preenchimento: null })}
            />
          )}
          {temDuasCores(elemento.forma) && (
            <EscolhaDeCor
              rotulo="Segunda cor"
              valor={elemento.cor2 ?? 'acento'}
              tema={tema}
              aoMudar={cor2 => por({ cor2 })}
            />
          )}
          <EscolhaDeCor
            rotulo={elemento.forma === 'linha' ? 'Cor' : 'Contorno'}
            valor={elemento.borda}
            tema={tema}
            aoMudar={borda => por({ borda, espessura: elemento.espessura || 4 })}
            aoTirar={elemento.forma === 'linha' ? undefined : () => por({ borda: null })}
          />
          {elemento.borda && (
            <Deslizante
              rotulo="Espessura"
              minimo={0}
              maximo={40}
              valor={elemento.espessura}
              aoMudar={espessura => por({ espessura })}
            />
          )}
          {elemento.forma === 'retangulo' && (
            <Deslizante
              rotulo="Cantos arredondados"
              minimo={0}
              maximo={50}
              valor={elemento.raio}
              aoMudar={raio => por({ raio })}
            />
          )}
          <GrupoForm label="Espelhar">
            <LinhaDeMarcar
              checked={Boolean(elemento.espelhoH)}
              aoMudar={sim => por({ espelhoH: sim ? true : undefined })}
            >
              Esquerda e direita
            </LinhaDeMarcar>
            <LinhaDeMarcar
              checked={Boolean(elemento.espelhoV)}
              aoMudar={sim => por({ espelhoV: sim ? true : undefined })}
            >
              Em cima e embaixo
            </LinhaDeMarcar>
          </GrupoForm>
        </>
      )}
      {elemento.tipo === 'imagem' && (
        <>
          <BotaoDeImagem
            rotulo="Trocar a imagem"
            aoEnviar={novo => {
              // The current picture may be something other than an uploaded image, so its tag is
              // checked before anything is reused.
              const { img } = elemento
              // An existing image keeps its fit and focus and changes only its id, as in { id:
              // 'a', ajuste: 'conter' } becoming { id: 'b', ajuste: 'conter' }. Any other kind is
              // replaced by a new image value that starts as 'cobrir'.
              por({ img: img.t === 'imagem' ? { ...img, id: novo } : { t: 'imagem', id: novo, ajuste: 'cobrir' } })
            }}
          />
          <Deslizante
            rotulo="Cantos arredondados"
            minimo={0}
            maximo={400}
            passo={10}
            valor={elemento.raio}
            aoMudar={raio => por({ raio })}
          />
        </>
      )}
      {elemento.tipo === 'icone' && (
        <>
          <GrupoForm label="Ícone">
            <EscolhaDeIcone valor={elemento.icone} aoMudar={icone => icone && por({ icone })} />
          </GrupoForm>
          <EscolhaDeCor rotulo="Cor" valor={elemento.cor} tema={tema} aoMudar={cor => por({ cor })} />
          <Deslizante
            rotulo="Espessura do traço"
            minimo={10}
            maximo={30}
            vezes={10}
            valor={Math.round(elemento.traco * 10)}
            aoMudar={traco => por({ traco: traco / 10 })}
          />
        </>
      )}
      <Deslizante
        rotulo="Opacidade"
        sufixo="%"
        minimo={0}
        maximo={100}
        passo={5}
        valor={elemento.opacidade}
        aoMudar={opacidade => por({ opacidade })}
      />
      <LinhaDeMarcar checked={Boolean(elemento.atras)} aoMudar={sim => por({ atras: sim ? true : undefined })}>
        Atrás do conteúdo do slide
      </LinhaDeMarcar>
    </div>
  )
}
