/*
 * Edits the title and body of a text model, with a live preview beside them. Typing and the insert
 * buttons both go through mudar, which replaces the whole texto object, so each change must carry
 * the other half along. The new form then feeds the preview and the list of fields the sender will
 * have to fill in.
 */
import { Bold } from 'lucide-react'
import { useMemo, useRef } from 'react'
import { flushSync } from 'react-dom'
import { useCollection } from '@/data/leituras/ganchos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Botao } from '@/data/ui/pagina/Botao'
import { marcaDaEmpresa } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { montarPapelDoTexto } from '../campos/papelDoTexto'
import { MAXIMO_DO_TITULO } from '../envelope/constantes'
import { PreviaDoDocumento } from '../pecas/PreviaDoDocumento'
import { CAMPOS_DA_FICHA, camposLivres, entreChaves, FECHO_DO_TEXTO } from './camposDaFicha'
import type { PartesDoEditor } from './EditorDoModelo'
import { inserirNoTexto } from './inserirNoTexto'
import { valoresDeExemplo } from './valoresDeExemplo'

/**
 * Keeps the declaration order of CAMPOS_DA_FICHA, which is thus the order of the insert buttons.
 */
const CAMPOS = Object.entries(CAMPOS_DA_FICHA)

function Previa({ form }: Pick<PartesDoEditor, 'form'>) {
  const identidade = useIdentidadeVisual()
  const { data: empresas } = useCollection('empresas')
  const { texto, modo, papeis } = form
  const html = useMemo(() => {
    // A company without the ativo flag counts as active; only an explicit false excludes it. If
    // none qualifies, empresa is undefined and is passed on like that.
    const empresa = empresas.find(({ ativo }) => ativo !== false)
    return montarPapelDoTexto({
      texto: texto ?? { titulo: '', corpo: '' },
      modo,
      valores: valoresDeExemplo(empresa, identidade.nomeExibicao),
      marca: marcaDaEmpresa(empresa, identidade),
      signatarios: papeis.map(({ rotulo, papel }) => ({ nome: '', rotulo, papel })),
    }).html
  }, [texto, modo, papeis, empresas, identidade])
  return <PreviaDoDocumento html={html} />
}

export function TextoDoModelo({ form, mudar, erros }: PartesDoEditor) {
  const caixa = useRef<HTMLTextAreaElement>(null)
  const { titulo = '', corpo = '' } = form.texto ?? {}
  // Title and body are scanned as one string, with a space between them so that the end of one
  // cannot run into the start of the other.
  const livres = camposLivres(`${titulo} ${corpo}`)

  // Wraps the selection in the body: with "Eu, Ana" and 4 to 7 selected, bold gives "Eu, **Ana**"
  // and the cursor 7 + 2 + 2 = 11. With no depois, the piece goes in before the selection, which
  // is kept.
  function inserir(antes: string, depois = '') {
    const campo = caixa.current
    if (!campo) return
    const { texto, cursor } = inserirNoTexto(corpo, [campo.selectionStart, campo.selectionEnd], antes, depois)
    // The new value must be in the textarea before the cursor is set; without flushSync, React
    // could render later and the position would be applied to the old text.
    flushSync(() => mudar({ texto: { titulo, corpo: texto } }))
    campo.focus()
    campo.setSelectionRange(cursor, cursor)
  }

  return (
    <div className="grid gap-5 xl:grid-cols-2">
      <div className="flex min-w-0 flex-col gap-4">
        <CampoForm label="Título do documento" required error={erros.titulo}>
          <CampoTexto
            maxLength={MAXIMO_DO_TITULO}
            value={titulo}
            aoMudar={novo => mudar({ texto: { titulo: novo, corpo } })}
          />
        </CampoForm>
        <CampoForm
          label="Texto"
          required
          error={erros.corpo}
          hint="Uma linha em branco separa os parágrafos. O lugar de cada assinatura entra sozinho no fim."
        >
          <CaixaDeTexto
            ref={caixa}
            rows={16}
            value={corpo}
            aoMudar={novo => mudar({ texto: { titulo, corpo: novo } })}
          />
        </CampoForm>
        <section aria-label="Inserir no texto" className="flex flex-wrap gap-1.5">
          <Botao variante="escritorio" icone={<Bold aria-hidden size={14} />} onClick={() => inserir('**', '**')}>
            Negrito
          </Botao>
          {CAMPOS.map(([campo, descricao]) => (
            <Botao
              key={campo}
              variante="escritorio"
              title={entreChaves(campo)}
              onClick={() => inserir(entreChaves(campo))}
            >
              {descricao}
            </Botao>
          ))}
          <Botao variante="escritorio" onClick={() => inserir(FECHO_DO_TEXTO)}>
            local e data
          </Botao>
        </section>
        <NotaDoFormulario>
          {livres.length
            ? `Quem envia preenche: ${livres.map(entreChaves).join(', ')}.`
            : 'Para algo que só quem envia sabe, escreva o nome entre chaves, como {{valor_do_uniforme}}.'}
        </NotaDoFormulario>
      </div>
      <Previa form={form} />
    </div>
  )
}
