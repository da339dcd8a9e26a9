/*
 * Shows the shelf of archived documents, with a form to add one and a searchable list. The form
 * writes to the same 'documentos' collection that the page reads, and the two pass no state
 * between them. Links are stored as typed and judged only when a row is drawn, so a document with
 * an unusable link still appears, just without its open button.
 */
import { ExternalLink, FileText } from 'lucide-react'
import { type FormEvent, useMemo, useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { addItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { comoContagem } from '@/data/ui/avisos/Dito'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { BuscaComSugestoes } from '@/data/ui/listas/BuscaComSugestoes'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao, BotaoDeLink } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { DocumentoDoCofre } from '../tipos'

/** O que se digitou pode ser qualquer coisa, e um endereço sem "http" abriria uma página deste sistema. */
const abreNaWeb = (url: string | undefined): url is string =>
  !!url && URL.canParse(url) && ['http:', 'https:'].includes(new URL(url).protocol)

/**
 * Serves both as the first state of the form and as the value it returns to after a successful
 * save.
 */
const VAZIO = { nome: '', url: '' }

function NovoDocumento() {
  const [form, setForm] = useState(VAZIO)
  const { gravar, gravando } = useGravacao()

  async function arquivar(evento: FormEvent) {
    evento.preventDefault()
    const nome = form.nome.trim()
    // A name made only of spaces trims to an empty string, and the submission ends here with
    // nothing written.
    if (!nome) return
    const guardar = async () => {
      // The link is trimmed but not validated. Something like "contrato 2" is saved as it is, and
      // abreNaWeb later keeps it from becoming a button.
      await addItem('documentos', { nome, url: form.url.trim() })
      return 'Documento arquivado!'
    }
    // The fields are cleared only when gravar gives a truthy result; otherwise what was typed
    // stays there for another try.
    if (await gravar(guardar, 'arquivar o documento')) setForm(VAZIO)
  }

  return (
    <SecaoDaPagina>
      <form className="grid items-end gap-3 sm:grid-cols-[1fr_1fr_auto]" onSubmit={arquivar}>
        <CampoForm label="Nome do documento" required>
          <CampoTexto value={form.nome} aoMudar={nome => setForm({ ...form, nome })} />
        </CampoForm>
        <CampoForm label="Link (URL) — opcional">
          <CampoTexto inputMode="url" value={form.url} aoMudar={url => setForm({ ...form, url })} />
        </CampoForm>
        <Botao type="submit" disabled={gravando}>
          {gravando ? 'Salvando...' : 'Arquivar'}
        </Botao>
      </form>
    </SecaoDaPagina>
  )
}

/**
 * The button shows just an icon, so its aria-label carries the document name; without it, screen
 * readers could not tell one row's link from the next.
 */
const Linha = ({ nome, url }: DocumentoDoCofre) => (
  <li className="flex items-center gap-3 py-2">
    <FileText aria-hidden size={18} className="shrink-0 text-slate-500" />
    <span className="min-w-0 flex-1 break-words">{nome}</span>
    {abreNaWeb(url) && (
      <BotaoDeLink variante="fantasma" href={url} aria-label={`Abrir ${nome}`} title="Abrir">
        <ExternalLink aria-hidden size={16} />
      </BotaoDeLink>
    )}
  </li>
)

/**
 * Tells two empty cases apart: a shelf with no documents shows a message in place of the search
 * box, while a search without matches keeps the box so the text can be changed.
 */
function Estante({ documentos }: { documentos: readonly DocumentoDoCofre[] }) {
  const [{ busca }, filtrar] = useFiltrosDaTela({ busca: '' })
  // Has to stay above the early return below: React needs the same hooks on every render, and the
  // list can go from empty to filled while this is mounted.
  const achados = useMemo(() => buscarEOrdenar(documentos, busca, ({ nome }) => nome), [documentos, busca])
  if (!documentos.length) return <MensagemVazia message="Nenhum documento arquivado." />
  // Counts the whole shelf, not the matches: with 12 documents and 3 matches, the line says 3 out
  // of the 12. A search of only spaces shows the total alone.
  const total = quantidadeComNome(documentos.length, 'documento', 'documentos')
  return (
    <>
      <div data-sem-aviso className="flex flex-wrap items-center gap-3">
        <BuscaComSugestoes
          valor={busca}
          aoMudar={busca => filtrar({ busca })}
          itens={documentos}
          rotulo="Buscar documento"
          placeholder="Buscar pelo nome do documento…"
        />
        <p {...comoContagem()} className="text-sm text-slate-600">
          {busca.trim() ? `Mostrando ${achados.length} de ${total}` : total}
        </p>
      </div>
      {achados.length ? (
        <ul className="mt-2 divide-y divide-slate-200">
          {achados.map(documento => (
            <Linha key={documento.id} {...documento} />
          ))}
        </ul>
      ) : (
        <MensagemVazia message="Nenhum documento com esse nome." />
      )}
    </>
  )
}

/**
 * The error is tested before the loading flag, so a failed read shows its message whatever
 * carregando says. The form sits outside that choice and stays usable while the list loads or
 * fails.
 */
export function DocumentosPage() {
  const { data, carregando, erro } = useCollection('documentos')
  return (
    <Pagina>
      <TituloDaPagina titulo="Cofre de Documentos" />
      <NovoDocumento />
      <SecaoDaPagina>
        {erro ? (
          <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os documentos')} />
        ) : carregando ? (
          <Esqueleto linhas={4} altura="h-10" />
        ) : (
          <Estante documentos={data} />
        )}
      </SecaoDaPagina>
    </Pagina>
  )
}
