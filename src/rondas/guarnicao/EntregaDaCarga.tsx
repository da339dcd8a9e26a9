/*
 * Records who received the cargo of a mission: name, document, signature and an optional photo,
 * all held in one draft. The signature is drawn on a pad that opens over the drawer and comes back
 * as an image, while the photo goes through useFotosDaEscolta and leaves only its path in the
 * draft. Registering checks the form, queues the photo, starts the upload and sends the draft to
 * the server; the drawer closes only on success.
 */
import { PenLine } from 'lucide-react'
import { useState } from 'react'
import { AssinaturaPad } from '@/assinaturas/pad/AssinaturaPad'
import { enviarFotosPendentes, guardarFotosNaFila } from '@/data/fotos/filaDeFotos'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { Botao } from '@/data/ui/pagina/Botao'
import { acaoDeEscolta } from '../escolta/acaoDeEscolta'
import type { Escolta } from '../escolta/tipos'
import { CampoDeFoto } from './CampoDeFoto'
import { errosDaEntrega, type Recebedor } from './entrega'
import { exigirSinal, mensagemDoCampo } from './mensagemDoCampo'
import { useFotosDaEscolta } from './useFotosDaEscolta'

/** Quem recebeu a carga, com a assinatura dele. */
export function EntregaDaCarga({ missao, aoFechar }: { missao: Escolta; aoFechar: () => void }) {
  const notify = useToast()
  const { imagem, tirar, paraAFila } = useFotosDaEscolta(missao.id)
  // Nothing already recorded in the mission feeds this draft; the recipient's details are entered
  // here each time.
  const { form, mudar, alterado } = useRascunho(
    (): Recebedor => ({ nome: '', documento: '', foto: '', assinaturaPng: '' }),
  )
  // Merges into the latest draft and not the one from the render. This matters for the photo,
  // whose path arrives after a wait in which the name or document may have changed.
  const trocar = (mudanca: Partial<Recebedor>) => mudar(atual => ({ ...atual, ...mudanca }))
  const [assinando, setAssinando] = useState(false)
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaEntrega(form))
  const { gravar, gravando } = useGravacao({ frase: erro => mensagemDoCampo(erro) })

  async function entregar() {
    if (cobrarErros()) return
    const entregou = await gravar(async () => {
      // Comes first inside gravar, so that if it throws, nothing is queued or sent and the error
      // is phrased by mensagemDoCampo.
      exigirSinal()
      await guardarFotosNaFila(paraAFila([form.foto]))
      // Started without waiting, so a slow upload does not delay the delivery record. The line
      // above was awaited, so the photo is already in the queue by now.
      void enviarFotosPendentes()
      // Sends the whole draft, with the signature image itself inside it; the photo travels
      // separately and is named here only by its path.
      await acaoDeEscolta<typeof import('./servidor/entregar.acao')>({
        acao: 'entregar',
        escoltaId: missao.id,
        recebedor: form,
      })
      return 'Entrega registrada. Agora é a volta.'
    })
    // A failed save keeps the drawer open, so the recipient does not have to sign again.
    if (entregou) aoFechar()
  }

  return (
    <Gaveta
      aberto
      comVoltar
      titulo="Entregar a carga"
      subtitulo={missao.destino.nome || missao.destino.endereco}
      alterada={alterado}
      salvando={gravando}
      aoFechar={aoFechar}
      rodape={
        <Botao className="min-h-12 w-full" disabled={gravando} onClick={entregar}>
          {gravando ? 'Enviando…' : 'Registrar a entrega'}
        </Botao>
      }
    >
      <div className="flex flex-col gap-5">
        <CampoForm label="Quem recebeu" required error={erros.nome}>
          <CampoTexto maxLength={200} autoComplete="off" value={form.nome} aoMudar={nome => trocar({ nome })} />
        </CampoForm>
        <CampoForm label="Documento" hint="RG ou CPF (opcional)">
          <CampoTexto
            maxLength={40}
            autoComplete="off"
            value={form.documento}
            aoMudar={documento => trocar({ documento })}
          />
        </CampoForm>
        <GrupoForm label="Assinatura" error={erros.assinaturaPng}>
          {form.assinaturaPng && (
            <img
              src={form.assinaturaPng}
              alt="Assinatura de quem recebeu"
              className="mb-2 w-full max-w-xs rounded-md border border-slate-200"
            />
          )}
          <Botao
            variante="secundario"
            className="min-h-12 w-full"
            icone={<PenLine aria-hidden size={18} />}
            onClick={() => setAssinando(true)}
          >
            {form.assinaturaPng ? 'Assinar de novo' : 'Assinar na tela'}
          </Botao>
        </GrupoForm>
        <CampoDeFoto
          nome="Foto da entrega"
          opcional
          caminho={form.foto}
          imagem={imagem(form.foto)}
          aoTirar={arquivo =>
            void tirar('entrega', arquivo).then(
              foto => trocar({ foto }),
              (erro: Error) => notify(`Não consegui usar a foto: ${erro.message}.`, 'error'),
            )
          }
        />
      </div>
      {assinando && (
        <AssinaturaPad
          titulo="Assinatura de quem recebeu"
          subtitulo={form.nome || undefined}
          confirmarLabel="Usar esta assinatura"
          aoConfirmar={assinaturaPng => {
            // A new signature replaces the earlier one. Cancelling only closes the pad, so a
            // signature already given stays in the draft.
            trocar({ assinaturaPng })
            setAssinando(false)
          }}
          aoCancelar={() => setAssinando(false)}
        />
      )}
    </Gaveta>
  )
}
