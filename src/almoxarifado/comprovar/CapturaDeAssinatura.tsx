/*
 * Collects a handwritten signature together with the signer's name and document. The typed text
 * lives in local state, while the finished signature belongs to the parent, which receives it
 * through aoMudar and hands it back as valor. A name is needed before the pad can be opened. Once
 * signed, edits to the text are passed on with the same drawing.
 */
import { PenLine, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { AssinaturaPad } from '@/assinaturas/pad/AssinaturaPad'
import { Selo } from '@/data/ui/avisos/Selo'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Declaracao } from './Declaracao'

/**
 * Drawing, name and document travel as one value, so there is never a signature without the fields
 * that go with it.
 */
export interface AssinaturaColhida {
  /** O desenho, em PNG. */
  dataUrl: string
  /**
   * Already trimmed; it can become empty if the field is cleared after signing.
   */
  nome: string
  documento: string | null
}

export interface PropsDaCaptura {
  nomePadrao?: string | null
  /** O nome vem do cadastro e não se muda aqui. */
  nomeTravado?: boolean
  declaracao?: string | null
  /**
   * Only switches the badge between the two labels. Nothing here holds the user back, so the
   * parent has to check for a missing signature.
   */
  obrigatoria?: boolean
  /**
   * Null means not signed yet, and shows the button that opens the pad.
   */
  valor: AssinaturaColhida | null
  aoMudar: (valor: AssinaturaColhida | null) => void
  titulo?: string
}

export function CapturaDeAssinatura({
  nomePadrao,
  nomeTravado = false,
  declaracao,
  obrigatoria,
  valor,
  aoMudar,
  titulo = 'Assinatura de quem recebe',
}: PropsDaCaptura) {
  // The props are read only on the first render. A default name that changes later does not
  // overwrite what was typed.
  const [digitado, setDigitado] = useState(valor?.nome ?? nomePadrao ?? '')
  const [documento, setDocumento] = useState(valor?.documento ?? '')
  const [assinando, setAssinando] = useState(false)
  // A locked name is read straight from the prop, so it does follow later changes.
  const escrito = nomeTravado ? (nomePadrao ?? '') : digitado
  // When this is empty, both buttons that open the pad are disabled.
  const nome = escrito.trim()
  // A locked name always goes without a document; otherwise blank text such as "  " becomes null.
  const documentoDe = (texto: string) => (nomeTravado ? null : texto.trim() || null)

  // The fields keep the raw text, because trimming on each key would swallow the space between two
  // names. Only the value sent out is trimmed.
  function mudar(novoNome: string, novoDocumento: string) {
    setDigitado(novoNome)
    setDocumento(novoDocumento)
    // Before signing there is nothing to update, and the text waits in local state. Afterwards the
    // drawing is kept and only name and document change.
    if (valor) aoMudar({ ...valor, nome: novoNome.trim(), documento: documentoDe(novoDocumento) })
  }

  return (
    <section className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-2">
        <h4 className="text-sm font-semibold text-slate-900">{titulo}</h4>
        {obrigatoria ? <Selo tom="info">Obrigatória</Selo> : <Selo semPonto>Opcional</Selo>}
      </div>
      <Declaracao texto={declaracao} />
      {nomeTravado ? (
        <div className="text-sm">
          <p className="font-medium text-slate-700">Quem assina</p>
          <p className="text-slate-900">{nome || '—'}</p>
          <p className="mt-1 text-slate-600">
            Quem recebe assina pessoalmente. O nome vem do cadastro e não se altera aqui.
          </p>
        </div>
      ) : (
        <GradeDoFormulario>
          <CampoForm label="Nome de quem assina">
            <CampoTexto maxLength={120} value={digitado} aoMudar={novo => mudar(novo, documento)} />
          </CampoForm>
          <CampoForm label="Documento (opcional)" hint="CPF ou RG">
            <CampoTexto maxLength={30} value={documento} aoMudar={novo => mudar(digitado, novo)} />
          </CampoForm>
        </GradeDoFormulario>
      )}
      {valor ? (
        <div className="flex flex-wrap items-center gap-2">
          <img
            src={valor.dataUrl}
            alt={`Assinatura de ${valor.nome}`}
            className="h-20 max-w-full rounded-md border border-slate-200 bg-white object-contain"
          />
          <Botao variante="secundario" disabled={!nome} onClick={() => setAssinando(true)}>
            Assinar de novo
          </Botao>
          <BotaoIcone title="Apagar a assinatura" onClick={() => aoMudar(null)}>
            <Trash2 aria-hidden size={16} />
          </BotaoIcone>
        </div>
      ) : (
        <Botao
          variante="secundario"
          className="self-start"
          icone={<PenLine aria-hidden size={16} />}
          disabled={!nome}
          onClick={() => setAssinando(true)}
        >
          Assinar na tela
        </Botao>
      )}
      {!nome && <p className="text-sm text-slate-600">Escreva o nome de quem vai assinar.</p>}
      {assinando && (
        <AssinaturaPad
          variante="escritorio"
          titulo={`Assinatura de ${nome || 'quem recebe'}`}
          subtitulo="Assine com o dedo ou o mouse dentro do quadro."
          confirmarLabel="Confirmar assinatura"
          aoConfirmar={dataUrl => {
            // Uses the name and document as they stand at confirmation. Cancelling skips this
            // call, so an earlier signature stays in place.
            aoMudar({ dataUrl, nome, documento: documentoDe(documento) })
            setAssinando(false)
          }}
          aoCancelar={() => setAssinando(false)}
        />
      )}
    </section>
  )
}
