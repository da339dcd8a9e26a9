/*
 * Collects a note about one house, with an optional photo, and passes both to `aoAnotar`. The text
 * is required, and the window closes only when the caller answers that the note was registered.
 */
import { useState } from 'react'
import { comprimirFoto } from '@/data/aparelho/fotos'
import { BotaoDeFoto } from '@/data/fotos/BotaoDeFoto'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { motivoDoErro } from '@/sessao/erros/frases'

interface Props {
  casa: string
  /** Responde se a nota ficou registrada. */
  aoAnotar: (texto: string, foto: string | null) => Promise<boolean>
  aoFechar: () => void
}

export function JanelaDaAnotacao({ casa, aoAnotar, aoFechar }: Props) {
  const notify = useToast()
  const [texto, setTexto] = useState('')
  // Holds the result of comprimirFoto, used both as the preview's source and as the value sent
  // with the note. Choosing another photo replaces it, and a failed compression leaves the earlier
  // one in place.
  const [foto, setFoto] = useState<string | null>(null)
  const [gravando, setGravando] = useState(false)
  // Text made only of spaces counts as empty, although `aoAnotar` receives the text untrimmed.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({ texto: !texto.trim() && 'Escreva o que você viu.' }))

  async function registrar() {
    if (cobrarErros()) return
    setGravando(true)
    const feito = await aoAnotar(texto, foto)
    setGravando(false)
    // On a false answer the window stays open with text and photo intact, so the user can try
    // again.
    if (feito) aoFechar()
  }

  return (
    <Janela
      open
      title={casa}
      subtitulo="Anotação da rota"
      alterada={!!texto.trim() || !!foto}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Registrar', gravando, aoClicar: registrar }}
    >
      <div className="flex flex-col gap-3">
        <CampoForm label="O que você viu" required error={erros.texto}>
          <CaixaDeTexto value={texto} maxLength={1000} rows={4} aoMudar={setTexto} />
        </CampoForm>
        {foto && <img src={foto} alt="A foto da anotação" className="max-h-64 self-start rounded-lg" />}
        <BotaoDeFoto
          className="min-h-12"
          disabled={gravando}
          aoEscolher={arquivo =>
            comprimirFoto(arquivo).then(setFoto, erro => notify(`${motivoDoErro(erro)}.`, 'error'))
          }
        >
          {foto ? 'Trocar a foto' : 'Juntar uma foto'}
        </BotaoDeFoto>
      </div>
    </Janela>
  )
}
