/*
 * Renders the model selector and, depending on the chosen model, the company question and one
 * required input for each free field in its text. It holds no state: the choice, the typed values
 * and the company all come from the parent and go back through callbacks. The free fields are
 * worked out from the model's text on each render, so they follow the selected model.
 */
import type { ComponentProps } from 'react'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { camposLivres, nomeDoCampoLivre } from '../modelos/camposDaFicha'
import { EmpresaDoDocumento } from '../pecas/EmpresaDoDocumento'
import type { ModeloDeAssinatura } from '../tipos'

interface Props {
  modelos: readonly ModeloDeAssinatura[]
  /**
   * Null stands for sending without a model and is shown as the selector's empty option.
   */
  modelo: ModeloDeAssinatura | null
  aoEscolher: (id: string) => void
  /** O que só quem envia sabe, por campo do texto. */
  livres: Readonly<Record<string, string>>
  aoPreencher: (campo: string, valor: string) => void
  /** Sem empresas entre as quais escolher, não se pergunta. */
  empresa: ComponentProps<typeof EmpresaDoDocumento>
}

export function EscolhaDoModelo({ modelos, modelo, aoEscolher, livres, aoPreencher, empresa }: Props) {
  const texto = modelo?.tipo === 'texto' ? modelo.texto : null
  // Title and body are scanned as one string, so a field used only in the title is asked for too.
  // Each name returned is both the React key and the key into livres; a field not yet filled shows
  // as an empty input.
  const campos = texto ? camposLivres(`${texto.titulo} ${texto.corpo}`) : []
  return (
    <div className="flex flex-col gap-3">
      <CampoForm label="Modelo" className="max-w-xl">
        <Selecao
          ordenar
          vazio="Sem modelo: escolho os arquivos"
          value={modelo?.id ?? ''}
          opcoes={modelos}
          aoEscolher={aoEscolher}
        />
      </CampoForm>
      {texto && (
        <NotaDoFormulario>
          O documento sai do texto do modelo, com os dados de quem recebe, quando você disser quem é.
        </NotaDoFormulario>
      )}
      {empresa.empresas.length > 0 && <EmpresaDoDocumento {...empresa} />}
      {campos.length > 0 && (
        <GradeDoFormulario>
          {campos.map(campo => (
            <CampoForm key={campo} label={nomeDoCampoLivre(campo)} required>
              <CampoTexto value={livres[campo] ?? ''} aoMudar={valor => aoPreencher(campo, valor)} />
            </CampoForm>
          ))}
        </GradeDoFormulario>
      )}
    </div>
  )
}
