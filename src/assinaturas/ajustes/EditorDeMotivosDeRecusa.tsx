/*
 * Edits the reasons for refusal as rows that can be typed in, moved, removed and added, while the
 * closing OUTRO_MOTIVO is shown as fixed text and not as a row. The component keeps no state: it
 * takes the closing entry off the list it receives, and every edit hands aoMudar a new array with
 * that entry put back. The parent has to pass the new list down again for the change to be seen.
 */
import { ArrowDown, ArrowUp } from 'lucide-react'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoAdicionar, BotaoRemover } from '@/data/ui/formulario/linhas'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { OUTRO_MOTIVO } from '../assinar/montarResposta'
import { maximoDeMotivos, tamanhoMaximoDoMotivo } from '../envelope/constantes'

interface Props {
  motivos: readonly string[]
  aoMudar: (motivos: string[]) => void
}

export function EditorDeMotivosDeRecusa({ motivos, aoMudar }: Props) {
  // Só o último: quem escreve "Outro assunto" passa por "Outro".
  const editaveis = motivos.at(-1) === OUTRO_MOTIVO ? motivos.slice(0, -1) : motivos
  // Every edit leaves through here, so the list ends in OUTRO_MOTIVO even if it came in without
  // it.
  const mudar = (novos: readonly string[]) => aoMudar([...novos, OUTRO_MOTIVO])
  // Both reads come from the untouched editaveis, so the second write cannot pick up the first:
  // trocar(0, 1) on ['A', 'B'] gives ['B', 'A']. An index past the end would make with throw; the
  // disabled arrows on the first and last rows prevent that.
  const trocar = (a: number, b: number) => mudar(editaveis.with(a, editaveis[b]!).with(b, editaveis[a]!))
  return (
    <div className="flex max-w-2xl flex-col gap-2">
      {editaveis.map((motivo, i) => (
        <div key={i} className="flex items-center justify-end gap-1 max-sm:flex-wrap">
          <CampoTexto
            className="max-sm:basis-full"
            aria-label={`Motivo ${i + 1}`}
            maxLength={tamanhoMaximoDoMotivo}
            value={motivo}
            aoMudar={novo => mudar(editaveis.with(i, novo))}
          />
          <BotaoIcone title="Subir" disabled={i === 0} onClick={() => trocar(i, i - 1)}>
            <ArrowUp aria-hidden size={16} />
          </BotaoIcone>
          <BotaoIcone title="Descer" disabled={i === editaveis.length - 1} onClick={() => trocar(i, i + 1)}>
            <ArrowDown aria-hidden size={16} />
          </BotaoIcone>
          <BotaoRemover rotulo="Tirar" onClick={() => mudar(editaveis.toSpliced(i, 1))} />
        </div>
      ))}
      <p className="rounded-md bg-slate-50 px-3 py-2 text-sm">
        <b className="font-medium">{OUTRO_MOTIVO}</b>{' '}
        <span className="text-slate-600">— sempre no fim; abre um campo para a pessoa escrever</span>
      </p>
      <BotaoAdicionar disabled={editaveis.length >= maximoDeMotivos - 1} onClick={() => mudar([...editaveis, ''])}>
        Acrescentar motivo
      </BotaoAdicionar>
    </div>
  )
}
