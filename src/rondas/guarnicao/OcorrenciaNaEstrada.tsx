/*
 * Collects photos and an optional text about something that happened during the mission and
 * registers them as one event. Each photo is prepared by tirar and kept in state as a path, which
 * imagem turns into something the page can show. On registering, the photos enter the device queue
 * first, then the event that names their paths is recorded, and last the queue is asked to upload
 * without holding up the screen.
 */
import { X } from 'lucide-react'
import { useState } from 'react'
import { BotaoDeFoto } from '@/data/fotos/BotaoDeFoto'
import { descartarDaFila, enviarFotosPendentes, guardarFotosNaFila } from '@/data/fotos/filaDeFotos'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { Botao } from '@/data/ui/pagina/Botao'
import { MAX_FOTOS_DA_OCORRENCIA } from '../escolta/vocabulario'
import { falar } from '../fazer/voz'
import { fraseDoRegistro, type NaEstrada, RecusadoPeloSistema, registrarNaEstrada } from './naEstrada'
import { useFotosDaEscolta } from './useFotosDaEscolta'

/**
 * Takes aoFechar out and keeps the rest together, since naEstrada has exactly the shape
 * registrarNaEstrada takes as its first argument.
 */
export function OcorrenciaNaEstrada({ aoFechar, ...naEstrada }: NaEstrada & { aoFechar: () => void }) {
  const notify = useToast()
  const { imagem, tirar, paraAFila } = useFotosDaEscolta(naEstrada.missao.id)
  // Holds paths only; paraAFila later turns them into the entries the queue needs.
  const [fotos, setFotos] = useState<string[]>([])
  const [texto, setTexto] = useState('')
  const { gravar, gravando } = useGravacao({ frase: fraseDoRegistro })

  // A photo that cannot be used gives a notice and leaves the list as it was, so the person can
  // carry on with the others.
  async function fotografar(arquivo: File) {
    try {
      const caminho = await tirar(`ocorrencia-${fotos.length + 1}`, arquivo)
      // The updater form works on the latest list, so two photos that finish close together are
      // both kept. The slice holds the limit even if one was still being prepared when the list
      // filled up and the button vanished.
      setFotos(antes => [...antes, caminho].slice(0, MAX_FOTOS_DA_OCORRENCIA))
    } catch (erro) {
      notify(`Não consegui usar a foto: ${(erro as Error).message}.`, 'error')
    }
  }

  async function registrar() {
    const registrou = await gravar(async () => {
      // Has to finish before the event is recorded. If the queue cannot take the photos, the
      // exception stops here and no event is left pointing to images the device never stored.
      await guardarFotosNaFila(paraAFila(fotos))
      const chegou = await registrarNaEstrada(
        naEstrada,
        { tipo: 'ocorrencia', texto: texto.trim(), fotos },
        {
          rotulo: 'Ocorrência da escolta',
          recusa: 'O sistema recusou a ocorrência. Nada foi gravado — avise a central pelo rádio ou telefone.',
        },
      ).catch(async erro => {
        // Only a refusal by the system takes the photos out of the queue, as no event will refer
        // to them. Other failures leave them there. The error is thrown again in both cases so
        // that gravar can report it.
        if (erro instanceof RecusadoPeloSistema) await descartarDaFila(fotos)
        throw erro
      })
      // Deliberately not awaited: the event is already recorded, so a slow upload must not delay
      // the message or keep the panel open. Photos that fail are only logged.
      void enviarFotosPendentes().then(
        ({ erros }) => erros.length && console.warn('[escolta] fotos ficaram para depois:', erros),
      )
      falar('Ocorrência registrada.')
      return chegou
        ? 'Ocorrência enviada para a central.'
        : 'Ocorrência guardada no aparelho (sem internet). Ela sobe sozinha quando o sinal voltar.'
    })
    // Closes only after a success, whether sent or kept on the device. After a failure the text
    // and photos stay for another try.
    if (registrou) aoFechar()
  }

  // alterada turns true with the first character or photo, which tells the drawer that there is
  // unsaved content.
  return (
    <Gaveta
      aberto
      comVoltar
      titulo="Ocorrência"
      alterada={!!texto || fotos.length > 0}
      salvando={gravando}
      aoFechar={aoFechar}
      rodape={
        <Botao className="min-h-12 w-full" disabled={gravando} onClick={registrar}>
          Registrar ocorrência
        </Botao>
      }
    >
      <div className="flex flex-col gap-5">
        <GrupoForm label="Foto" hint={`(até ${MAX_FOTOS_DA_OCORRENCIA})`}>
          <div className="flex flex-wrap items-center gap-3">
            {fotos.map((caminho, i) => (
              <span key={caminho} className="relative">
                <img src={imagem(caminho)} alt={`Foto ${i + 1}`} className="size-20 rounded-md object-cover" />
                <button
                  type="button"
                  aria-label="Apagar a foto"
                  onClick={() => setFotos(fotos.filter(outra => outra !== caminho))}
                  className="absolute -top-2 -right-2 grid size-8 place-items-center rounded-full bg-slate-900 text-white"
                >
                  <X aria-hidden size={16} />
                </button>
              </span>
            ))}
            {fotos.length < MAX_FOTOS_DA_OCORRENCIA && (
              <BotaoDeFoto className="min-h-14" aoEscolher={arquivo => void fotografar(arquivo)}>
                Tirar foto
              </BotaoDeFoto>
            )}
          </div>
        </GrupoForm>
        <CampoForm label="O que aconteceu?" hint="(opcional)">
          <CaixaDeTexto rows={5} maxLength={1000} value={texto} aoMudar={setTexto} />
        </CampoForm>
      </div>
    </Gaveta>
  )
}
