/*
 * Collects the documents to be sent with an asset, without sending them. Chosen files are split by
 * validarAnexo: the good ones join the parent's list with a type suggested from the name, and the
 * refused ones are kept here as sentences to show. Each listed document can have its type changed
 * or be removed before the save.
 */
import { FileUp } from 'lucide-react'
import { useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { BotaoRemover } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { type TarefaDeEnvio, TIPOS_DE_ANEXO, tipoDoAnexo, validarAnexo } from './anexos'

interface Props {
  documentos: readonly TarefaDeEnvio[]
  /**
   * Takes a function over the current list, so files added and types changed in quick succession
   * build on each other instead of on an old copy.
   */
  mudar: (como: (documentos: readonly TarefaDeEnvio[]) => readonly TarefaDeEnvio[]) => void
  disabled?: boolean
}

export function DocumentosDoBem({ documentos, mudar, disabled }: Props) {
  // The visible button passes its click to this file input, which is what opens the file chooser.
  const seletor = useRef<HTMLInputElement>(null)
  const [recusados, setRecusados] = useState<string[]>([])

  function receber(escolhidos: readonly File[]) {
    // validarAnexo answers with the problem, so an empty answer means that the file can go.
    const servem = escolhidos.filter(arquivo => !validarAnexo(arquivo))
    // Replaces the earlier refusals, so the messages refer to the latest choice alone. Returning
    // [] from flatMap leaves accepted files out: of three files with one refused, one sentence
    // remains.
    setRecusados(
      escolhidos.flatMap(arquivo => {
        const problema = validarAnexo(arquivo)
        return problema ? `${arquivo.name}: ${problema}` : []
      }),
    )
    // Documents are later found by object identity, so each file needs its own new object here.
    // Changing a type replaces that one object and leaves the others as they were.
    mudar(atuais => [...atuais, ...servem.map(arquivo => ({ arquivo, tipo: tipoDoAnexo(arquivo.name) }))])
  }

  return (
    <div className="flex flex-col gap-2">
      {documentos.map(documento => (
        <div key={`${documento.arquivo.name}${documento.arquivo.lastModified}`} className="flex items-center gap-2">
          <span className="min-w-0 flex-1 truncate text-sm">{documento.arquivo.name}</span>
          <span className="w-44 shrink-0">
            <Selecao
              aria-label={`O que é ${documento.arquivo.name}`}
              value={documento.tipo}
              opcoes={TIPOS_DE_ANEXO}
              aoEscolher={tipo =>
                mudar(atuais => atuais.map(outro => (outro === documento ? { ...documento, tipo } : outro)))
              }
            />
          </span>
          <BotaoRemover
            disabled={disabled}
            aria-label={`Remover ${documento.arquivo.name}`}
            onClick={() => mudar(atuais => atuais.filter(outro => outro !== documento))}
          />
        </div>
      ))}
      {recusados.map(frase => (
        <p key={frase} role="alert" className="text-sm text-amber-800">
          {frase}
        </p>
      ))}
      <SeletorDeArquivo
        ref={seletor}
        multiple
        accept="application/pdf,image/*"
        aria-label="Escolher documentos"
        aoEscolher={receber}
      />
      <Botao
        variante="secundario"
        className="self-start"
        icone={<FileUp aria-hidden size={16} />}
        disabled={disabled}
        onClick={() => seletor.current?.click()}
      >
        Juntar nota, manual ou laudo
      </Botao>
    </div>
  )
}
