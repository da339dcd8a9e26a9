/*
 * Draws the step that describes the document: title, folder, labels, what is asked of people and,
 * for signatures, the document type. It holds no state: values are read from rascunho and each
 * field sends back just its own key through mudar. The chosen mode controls whether the type cards
 * appear at all.
 */
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { MAXIMO_DO_TITULO } from '../envelope/constantes'
import { ROTULOS_DO_MODO } from '../envelope/situacao'
import { CampoDePasta } from '../pecas/CampoDePasta'
import { EscolhaDeEtiquetas } from '../pecas/EscolhaDeEtiquetas'
import type { ModoDoEnvelope } from '../tipos'
import type { RascunhoDoEnvio } from './rascunho'

/**
 * Typed by ModoDoEnvelope, so a new mode doesn't compile until it has a help text here.
 */
const AJUDA_DO_MODO: Readonly<Record<ModoDoEnvelope, string>> = {
  assinatura: 'Cada pessoa assina, ou recusa e diz por quê. Uma recusa encerra o documento.',
  ciencia: 'Cada pessoa diz que leu. Serve para comunicados e políticas.',
  espelho: 'O colaborador concorda, concorda com ressalvas ou não concorda com o ponto do mês.',
}

/**
 * The empty valor stands for "no type". The cards need a string, so null becomes '' on the way in
 * and '' becomes null again on the way out.
 */
const TIPOS = [
  { valor: 'contrato', titulo: 'Contrato', ajuda: 'Já vem com a assinatura da empresa (dá para tirar).' },
  { valor: '', titulo: 'Outro documento', ajuda: 'Termo, declaração, aditivo… a assinatura da empresa é opcional.' },
] as const

interface Props {
  rascunho: RascunhoDoEnvio
  mudar: (mudanca: Partial<RascunhoDoEnvio>) => void
  pastasDosModelos: readonly string[]
  /** O espelho só sai do Ponto; aqui aparece quando se copia um. */
  travarEspelho?: boolean
}

/**
 * travarEspelho is true by default, so a caller that wants the espelho card has to ask for it.
 * Changing the mode sends only modo, so a tipoDocumento already chosen stays in the draft while
 * its cards are hidden.
 */
export function PassoDoDocumento({ rascunho, mudar, pastasDosModelos, travarEspelho = true }: Props) {
  const { titulo, pasta, etiquetas, modo, tipoDocumento } = rascunho
  // The cards follow the key order of ROTULOS_DO_MODO. The cast is needed because Object.keys
  // returns plain strings.
  const modos = (Object.keys(ROTULOS_DO_MODO) as ModoDoEnvelope[]).filter(
    valor => valor !== 'espelho' || !travarEspelho,
  )
  return (
    <div className="flex flex-col gap-4">
      <CampoForm label="Título do documento" required>
        <CampoTexto
          maxLength={MAXIMO_DO_TITULO}
          placeholder="Ex.: Aditivo do contrato de trabalho — Ana Lima"
          value={titulo}
          aoMudar={novo => mudar({ titulo: novo })}
        />
      </CampoForm>
      <CampoDePasta valor={pasta} aoMudar={nova => mudar({ pasta: nova })} extras={pastasDosModelos} />
      <EscolhaDeEtiquetas valor={etiquetas} aoMudar={novas => mudar({ etiquetas: novas })} />
      <CartoesDeOpcao
        rotulo="O que o documento pede"
        valor={modo}
        opcoes={modos.map(valor => ({ valor, titulo: ROTULOS_DO_MODO[valor], ajuda: AJUDA_DO_MODO[valor] }))}
        aoMudar={novo => mudar({ modo: novo })}
      />
      {modo === 'assinatura' && (
        <CartoesDeOpcao
          rotulo="Tipo do documento"
          valor={tipoDocumento ?? ''}
          opcoes={TIPOS}
          aoMudar={novo => mudar({ tipoDocumento: novo || null })}
        />
      )}
    </div>
  )
}
