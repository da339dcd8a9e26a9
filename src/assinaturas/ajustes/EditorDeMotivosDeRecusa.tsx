import { ArrowDown, ArrowUp } from 'lucide-react'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoAdicionar, BotaoRemover } from '@/data/ui/formulario/linhas'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { OUTRO_MOTIVO } from '../assinar/montarResposta'
import { maximoDeMotivos, tamanhoMaximoDoMotivo } from '../envelope/constantes'
import { comOutroNoFim, semOutro } from './config'

interface Props {
  motivos: readonly string[]
  aoMudar: (motivos: string[]) => void
  desligado?: boolean
}

export function EditorDeMotivosDeRecusa({ motivos, aoMudar, desligado }: Props) {
  const editaveis = semOutro(motivos)
  const mudar = (novos: readonly string[]) => aoMudar(comOutroNoFim(novos))
  const trocar = (a: number, b: number) => mudar(editaveis.with(a, editaveis[b]!).with(b, editaveis[a]!))
  return (
    <div className="flex max-w-2xl flex-col gap-2">
      {editaveis.map((motivo, i) => (
        <div key={i} className="flex items-center justify-end gap-1 max-sm:flex-wrap">
          <CampoTexto
            className="max-sm:basis-full"
            aria-label={`Motivo ${i + 1}`}
            maxLength={tamanhoMaximoDoMotivo}
            disabled={desligado}
            value={motivo}
            aoMudar={novo => mudar(editaveis.with(i, novo))}
          />
          <BotaoIcone title="Subir" disabled={desligado || i === 0} onClick={() => trocar(i, i - 1)}>
            <ArrowUp aria-hidden size={16} />
          </BotaoIcone>
          <BotaoIcone
            title="Descer"
            disabled={desligado || i === editaveis.length - 1}
            onClick={() => trocar(i, i + 1)}
          >
            <ArrowDown aria-hidden size={16} />
          </BotaoIcone>
          <BotaoRemover rotulo="Tirar" disabled={desligado} onClick={() => mudar(editaveis.toSpliced(i, 1))} />
        </div>
      ))}
      <p className="rounded-md bg-slate-50 px-3 py-2 text-sm">
        <b className="font-medium">{OUTRO_MOTIVO}</b>{' '}
        <span className="text-slate-600">— sempre no fim; abre um campo para a pessoa escrever</span>
      </p>
      <BotaoAdicionar
        disabled={desligado || editaveis.length >= maximoDeMotivos - 1}
        onClick={() => mudar([...editaveis, ''])}
      >
        Acrescentar motivo
      </BotaoAdicionar>
    </div>
  )
}
