/*
 * Lets a person add photos or PDFs to a form and take them off again. The parent owns the list:
 * the component receives arquivos and hands back a whole new array through mudar. Chosen files go
 * through prepararArquivo one at a time; meanwhile preparando shuts the buttons and aoPreparar
 * tells the parent.
 */
import { Camera, Trash2 } from 'lucide-react'
import { useRef, useState } from 'react'
import { tamanhoEmTexto } from '@/data/arquivos/tamanho'
import { pluralizar } from '@/data/texto/basico'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { BotaoDoPortal } from '../moldura/blocos/kit'
import { type AssuntoDoPortal, MAXIMO_DE_ANEXOS } from './assuntos'
import { type ArquivoPreparado, prepararArquivo } from './prepararArquivo'

interface Props {
  regras?: AssuntoDoPortal['anexos']
  arquivos: readonly ArquivoPreparado[]
  mudar: (arquivos: ArquivoPreparado[]) => void
  erro?: string
  /** Verdadeiro enquanto uma foto se prepara: o que se enviasse agora iria sem ela. */
  aoPreparar?: (preparando: boolean) => void
}

export function FotoOuDocumento({ regras, arquivos, mudar, erro: deFora = '', aoPreparar }: Props) {
  const campo = useRef<HTMLInputElement>(null)
  const [preparando, setPreparando] = useState(false)
  const [erro, setErro] = useState('')
  // A limit that is missing or 0 falls back to MAXIMO_DE_ANEXOS, and a larger one is cut down to
  // it.
  const maximo = Math.min(regras?.maximo || MAXIMO_DE_ANEXOS, MAXIMO_DE_ANEXOS)
  const quantos = pluralizar(maximo, 'arquivo', 'arquivos')

  // Works on the arquivos of the render in which the files were chosen, so the remove buttons stay
  // disabled until it ends; a removal in between would be undone by the final mudar. With a
  // maximum of 3 and 2 files held, choosing 3 prepares only the first and then shows the message
  // about the limit.
  async function escolher(escolhidos: readonly File[]) {
    setErro('')
    setPreparando(true)
    aoPreparar?.(true)
    const cabem = maximo - arquivos.length
    const prontos: ArquivoPreparado[] = []
    for (const arquivo of escolhidos.slice(0, cabem))
      try {
        prontos.push(await prepararArquivo(arquivo))
      } catch (falha) {
        // One bad file does not stop the rest; when several fail, the last message stays.
        setErro((falha as Error).message)
      }
    if (escolhidos.length > cabem) setErro(`Cabem até ${quantos}.`)
    mudar([...arquivos, ...prontos].slice(0, maximo))
    setPreparando(false)
    aoPreparar?.(false)
  }

  const dito = erro || deFora
  return (
    <div data-pergunta="__anexo" className="flex flex-col items-start gap-2">
      <p className="font-medium text-slate-800">Foto ou documento{!regras?.obrigatorio && ' (se quiser)'}</p>
      <p className="text-sm text-slate-600">
        {regras?.dica ?? `Até ${quantos}. Foto inteira, com luz e sem dedo na frente.`}
      </p>
      {arquivos.length > 0 && (
        <ul className="w-full divide-y divide-slate-200 rounded-lg border border-slate-200">
          {arquivos.map(({ nome, bytes }, i) => (
            <li key={i} className="flex items-center gap-3 py-1 pl-3">
              <span className="min-w-0 flex-1 break-words">{nome}</span>
              <span className="text-sm text-slate-600">{tamanhoEmTexto(bytes)}</span>
              <BotaoIcone
                title={`Tirar ${nome}`}
                className="size-11"
                disabled={preparando}
                onClick={() => mudar(arquivos.filter((_, outro) => outro !== i))}
              >
                <Trash2 aria-hidden size={20} />
              </BotaoIcone>
            </li>
          ))}
        </ul>
      )}
      {arquivos.length < maximo && (
        <BotaoDoPortal
          tipo="segundo"
          icone={<Camera aria-hidden size={18} />}
          desligado={preparando}
          aoClicar={() => campo.current?.click()}
        >
          {preparando ? 'Preparando…' : arquivos.length ? 'Juntar outro' : 'Tirar foto ou escolher'}
        </BotaoDoPortal>
      )}
      <input
        ref={campo}
        type="file"
        hidden
        aria-label="Foto ou documento"
        accept="image/*,application/pdf"
        multiple={maximo > 1}
        onChange={({ target }) => {
          // The files are copied out first because clearing the value empties the input's own
          // list. Without the clearing, choosing the same file again would fire no change event.
          const escolhidos = [...(target.files ?? [])]
          target.value = ''
          void escolher(escolhidos)
        }}
      />
      {dito && (
        <p role="alert" className="text-sm text-red-700">
          {dito}
        </p>
      )}
    </div>
  )
}
