/*
 * Offers the step that proves who was present, by face or by photo, and sums up the result once
 * there is one. The parent holds the result in valor; this component only keeps whether the window
 * is open. Confirming, redoing and cancelling all pass through that pair: the window reports a
 * result, which goes up by aoMudar and returns as the summary.
 */
import { Camera, ScanFace } from 'lucide-react'
import { useState } from 'react'
import { ditoAoAparecer } from '@/data/ui/avisos/Dito'
import { Botao } from '@/data/ui/pagina/Botao'
import { dataHoraCurtaDoAlmox } from '../saldos/comprovacao'
import { rotulosDoRosto } from '../saldos/vocabulario'
import { Declaracao } from './Declaracao'
import type { ResultadoDoPasso } from './decisaoDoRosto'
import { JanelaDoRosto } from './JanelaDoRosto'
import type { PessoaDoPasso } from './useJanelaDoRosto'

export interface PropsDoPasso {
  /**
   * Takes precedence over pedeFoto: with both set, the face is asked for.
   */
  pedeRosto: boolean
  pedeFoto?: boolean
  /** Quem se confirma: o id é o da ficha de colaborador. */
  pessoa: PessoaDoPasso
  de?: 'recebe' | 'autor'
  /** O que declara quem se confirma pelo rosto, em vez de assinar. */
  declaracao?: string | null
  /**
   * Null shows the button that starts the step; a result shows its sentences and the option to
   * redo.
   */
  valor: ResultadoDoPasso | null
  aoMudar: (valor: ResultadoDoPasso | null) => void
  desativado?: boolean
}

/**
 * The role is part of the mode only for the face, since the photo reads the same for both.
 */
type Modo = 'rosto-autor' | 'rosto-recebe' | 'foto'

/**
 * Typed as a Record, so adding a mode without its explanation fails to compile.
 */
const EXPLICACOES: Readonly<Record<Modo, string>> = {
  'rosto-autor':
    'A empresa pede que quem dá baixa ou ajusta o estoque confirme pelo rosto. Sem rosto cadastrado ou sem câmera, segue com o motivo gravado.',
  'rosto-recebe':
    'A empresa pede o rosto de quem recebe. Se não conferir, tira-se a foto e colhe-se a assinatura — a entrega nunca fica parada.',
  foto: 'Este tipo de bem pede a foto de quem recebe ou devolve, como prova do momento.',
}

const rotuloDoBotao = (modo: Modo, nome: string): string =>
  ({
    'rosto-autor': 'Confirmar pelo seu rosto',
    'rosto-recebe': `Confirmar pelo rosto de ${nome}`,
    foto: 'Tirar a foto de comprovação',
  })[modo]

/** O que ficou provado e, quando o rosto não bastou, o que falta. */
export function frasesDoPasso(
  { confirmacao, foto, motivoSemFoto }: ResultadoDoPasso,
  de: 'recebe' | 'autor',
): string[] {
  // No confirmation means that only a photo was asked for, so a single sentence is enough. An
  // empty reason is shown as not informed.
  if (!confirmacao)
    return [foto ? 'Foto de comprovação tirada.' : `Sem foto: ${motivoSemFoto || 'motivo não informado'}.`]
  const { resultado, em, motivo } = confirmacao
  // Takes the last five characters as the time, which works while the formatted text ends in
  // something like 14:05.
  if (resultado === 'confere') return [`Rosto conferido às ${dataHoraCurtaDoAlmox(em).slice(-5)}.`]
  const daFoto = foto ? 'Foto tirada. ' : `Sem foto (${motivoSemFoto || 'motivo não informado'}). `
  // A receiver whose face did not settle it still has to sign; the author only leaves the reason
  // on record.
  const agora = de === 'autor' ? 'O motivo fica gravado.' : 'Colha a assinatura abaixo.'
  // For a receiver with a photo and the reason "x", this gives the label followed by "(x)", then
  // "Foto tirada. Colha a assinatura abaixo." The sentences serve as React keys below, so they
  // must differ from each other.
  return [rotulosDoRosto[resultado] + (motivo ? ` (${motivo})` : ''), daFoto + agora]
}

/** A prova de quem estava ali: o rosto, ou a foto do momento. Não mostra nada quando a empresa não pede nenhum dos dois. */
export function PassoDeConfirmacao({
  pedeRosto,
  pedeFoto = false,
  pessoa,
  de = 'recebe',
  declaracao,
  valor,
  aoMudar,
  desativado = false,
}: PropsDoPasso) {
  const [aberta, setAberta] = useState(false)
  // Comes after useState because hooks must run in the same order on every render.
  if (!pedeRosto && !pedeFoto) return null
  // With a face asked for and de as 'autor' the mode is 'rosto-autor'; without a face it is 'foto'
  // whatever the role.
  const modo: Modo = pedeRosto ? `rosto-${de}` : 'foto'
  const Icone = pedeRosto ? ScanFace : Camera

  return (
    <section className="flex flex-col gap-2">
      {pedeRosto && <Declaracao texto={declaracao} />}
      {valor ? (
        <div className="flex flex-wrap items-center gap-3">
          {valor.foto && (
            <img src={valor.foto} alt="Foto do momento" className="h-20 rounded-md border border-slate-200" />
          )}
          <div role="status" className="min-w-0 flex-1 basis-44 text-sm text-slate-700">
            <div ref={ditoAoAparecer}>
              {frasesDoPasso(valor, de).map(frase => (
                <p key={frase}>{frase}</p>
              ))}
            </div>
          </div>
          <Botao
            variante="secundario"
            disabled={desativado}
            onClick={() => {
              // The old result is dropped before the window opens, so cancelling the redo leaves
              // the step unproved rather than restoring it.
              aoMudar(null)
              setAberta(true)
            }}
          >
            Refazer
          </Botao>
        </div>
      ) : (
        <>
          <Botao
            className="min-h-12 w-full"
            icone={<Icone aria-hidden size={18} />}
            disabled={desativado || !pessoa.nome}
            onClick={() => setAberta(true)}
          >
            {rotuloDoBotao(modo, pessoa.nome)}
          </Botao>
          <p className="text-sm text-slate-600">{EXPLICACOES[modo]}</p>
        </>
      )}
      {aberta && (
        <JanelaDoRosto
          comRosto={pedeRosto}
          de={de}
          pessoa={pessoa}
          aoCancelar={() => setAberta(false)}
          aoTerminar={resultado => {
            // The window closes and the result goes to the parent. Cancelling only closes it and
            // leaves valor untouched.
            setAberta(false)
            aoMudar(resultado)
          }}
        />
      )}
    </section>
  )
}
