/*
 * Draws the documents tab of an employee's record: the papers required, the files stored, and the
 * expiry dates written on them. The stored documents are read for the saved person and crossed
 * with the requirements to give each paper its state. Uploads from any row share one file picker
 * and one note, so they run one at a time. The expiry fields work on the form being edited
 * instead, and appear even before the person is registered.
 */
import { onde } from '@nuvem/cliente/banco'
import { Archive, ArchiveRestore, CircleHelp, Eye, LoaderCircle, Paperclip } from 'lucide-react'
import { useRef, useState } from 'react'
import { enviarDocumento } from '@/data/arquivos/documentoGuardado'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { tamanhoEmTexto } from '@/data/arquivos/tamanho'
import { VisualizadorDeAnexo } from '@/data/arquivos/VisualizadorDeAnexo'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { dataHoraBrAs, diaBr } from '@/data/calendario/textos'
import { updateItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { juntarClasses } from '@/data/texto/basico'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { BotaoAdicionar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { DiaDaFicha, TextoDaFicha } from '../ficha/campos'
import type { PropsDaAba } from '../ficha/tipos'
import type { Funcionario } from '../tipos'
import { ehVigilante } from '../validades'
import { rotuloDoPapel, rotulosDosPapeis } from './papeisExigidos'
import {
  type DocumentoDaPessoa,
  type EstadoDoPapel,
  type SituacaoDoPapel,
  situacaoDosPapeis,
} from './situacaoDosPapeis'

/**
 * Badge for each state. A missing paper that is merely recommended doesn't use its entry here; the
 * row replaces it with a neutral badge.
 */
const SELOS: Record<SituacaoDoPapel, [tom: Tom, texto: string]> = {
  'falta-papel': ['grave', 'Falta'],
  vencido: ['grave', 'Vencido'],
  vencendo: ['atencao', 'Vencendo'],
  'papel-sem-data': ['atencao', 'Sem a validade'],
  ok: ['ok', 'Em ordem'],
}

/** Um envio por vez: qual papel está subindo, a observação que vai com ele e o seletor de arquivos. */
function useEnvio(funcionarioId: string) {
  const { gravar, gravando } = useGravacao()
  const { profile, user } = useAuth()
  const seletor = useRef<HTMLInputElement>(null)
  const [observacao, setObservacao] = useState('')
  // Remembers which paper was asked for between the click on a button and the choice of a file,
  // since the single picker serves them all.
  const [pedido, setPedido] = useState('')

  const enviar = (arquivo: File) =>
    gravar(async () => {
      // Uses || so that an empty name also falls through to the e-mail, and then to an empty text.
      const enviadoPor = profile?.nome || user?.email || ''
      await enviarDocumento({
        colecao: 'funcionarios_documentos',
        pasta: ['pessoal', 'documentos', funcionarioId, pedido],
        arquivo,
        registro: { funcionarioId, tipo: pedido, observacao, enviadoPor },
      })
      // Reached after the upload succeeds; when it fails, the note stays in the field for another
      // attempt.
      setObservacao('')
      return `${rotuloDoPapel(pedido)} anexado: ${arquivo.name}`
    }, 'enviar o documento')

  const campo = (
    <SeletorDeArquivo ref={seletor} accept="application/pdf,image/*" aoEscolher={([arquivo]) => void enviar(arquivo)} />
  )
  // The type is stored before the picker opens. By the time a file is chosen the component has
  // rendered again, so the upload handler already sees the new type. The click stays inside the
  // button's own event because browsers open a file picker only in response to a user action.
  const anexar = (tipo: string) => {
    setPedido(tipo)
    seletor.current?.click()
  }
  // The type being uploaded, or an empty text when idle. Cancelling the picker leaves the
  // requested type behind but starts no upload, so the buttons stay enabled.
  return { campo, anexar, enviando: gravando ? pedido : '', observacao, setObservacao }
}

type Envio = ReturnType<typeof useEnvio>

/**
 * While any upload runs every one of these buttons is disabled, but the spinner shows just on the
 * one whose type is going up. The accessible label names the paper because the visible text is the
 * same in several rows; during the upload it gives way to the visible progress text.
 */
const BotaoDeAnexar = ({ tipo, temPapel, envio }: { tipo: string; temPapel: boolean; envio: Envio }) => {
  const enviando = envio.enviando === tipo
  const Icone = enviando ? LoaderCircle : Paperclip
  const texto = temPapel ? 'Anexar outro' : 'Anexar'
  return (
    <Botao
      variante="escritorio"
      disabled={envio.enviando !== ''}
      aria-label={enviando ? undefined : `${texto} ${rotuloDoPapel(tipo)}`}
      icone={<Icone aria-hidden size={14} className={enviando ? 'animate-spin' : undefined} />}
      onClick={() => envio.anexar(tipo)}
    >
      {enviando ? 'Enviando…' : texto}
    </Botao>
  )
}

interface PropsDaExigencia {
  estado: EstadoDoPapel
  /**
   * Undefined when there is nothing to open, which hides the view button.
   */
  aoVer: (() => void) | undefined
  /**
   * Null for those who can't edit, which hides the attach button.
   */
  envio: Envio | null
}

function LinhaDaExigencia({ estado, aoVer, envio }: PropsDaExigencia) {
  const { exigencia, situacao, validade, oQueFazer, temPapel } = estado
  const [porque, setPorque] = useState(false)
  // Applies to the absence of an optional paper. One that was delivered and has expired still gets
  // the ordinary badge, so the person sees that it needs renewing.
  const recomendado = situacao === 'falta-papel' && !exigencia.obrigatorio
  const [tom, texto] = recomendado ? (['neutro', 'Recomendado'] as const) : SELOS[situacao]
  return (
    <li className="flex flex-wrap items-start gap-x-4 gap-y-2 py-2.5">
      <div className="min-w-0 flex-1 basis-64">
        <p className="flex flex-wrap items-center gap-x-2 gap-y-1 text-sm">
          <span className="font-medium text-slate-900">{exigencia.rotulo}</span>
          <Selo tom={tom}>{texto}</Selo>
          {validade && <span className="text-slate-600 tabular-nums">até {diaBr(validade)}</span>}
          <button
            type="button"
            aria-expanded={porque}
            aria-label={`Por que se pede: ${exigencia.rotulo}`}
            onClick={() => setPorque(!porque)}
            className="rounded p-1 text-slate-500 hover:text-slate-900 pointer-coarse:p-2.5"
          >
            <CircleHelp aria-hidden size={15} />
          </button>
        </p>
        {oQueFazer && situacao !== 'falta-papel' && <p className="mt-0.5 text-sm text-slate-600">{oQueFazer}</p>}
        {porque && <p className="mt-0.5 text-sm text-slate-600">{exigencia.porque}</p>}
      </div>
      <div className="flex items-center gap-2">
        {aoVer && (
          <Botao variante="escritorio" icone={<Eye aria-hidden size={14} />} onClick={aoVer}>
            Ver
          </Botao>
        )}
        {envio && <BotaoDeAnexar tipo={exigencia.tipo} temPapel={temPapel} envio={envio} />}
      </div>
    </li>
  )
}

interface PropsDoArquivo {
  documento: DocumentoDaPessoa
  aoVer: () => void
  aoArquivar: (() => void) | null
}

const LinhaDoArquivo = ({ documento, aoVer, aoArquivar }: PropsDoArquivo) => {
  const { nome, tipo, arquivado, tamanhoBytes, enviadoPor, enviadoEm, observacao } = documento
  // Pieces of the supporting line. Empty texts and the false of a file that isn't archived are
  // dropped before joining, so no separator is left dangling.
  const apoio = [
    rotuloDoPapel(tipo),
    dataHoraBrAs(enviadoEm),
    enviadoPor,
    tamanhoEmTexto(tamanhoBytes),
    arquivado && 'arquivado',
  ]
  return (
    <li className="flex items-center gap-3 py-2">
      <button type="button" onClick={aoVer} className="min-w-0 flex-1 text-left text-sm">
        <span
          className={juntarClasses(
            'block truncate font-medium hover:underline',
            arquivado ? 'text-slate-500' : 'text-marca-700',
          )}
        >
          {nome}
        </span>
        <span className="block text-xs text-slate-600">{apoio.filter(Boolean).join(' · ')}</span>
        {observacao && <span className="block text-xs text-slate-700">{observacao}</span>}
      </button>
      {aoArquivar && (
        <BotaoIcone title={arquivado ? `Desarquivar ${nome}` : `Arquivar ${nome}`} onClick={aoArquivar}>
          {arquivado ? <ArchiveRestore aria-hidden size={17} /> : <Archive aria-hidden size={17} />}
        </BotaoIcone>
      )}
    </li>
  )
}

/**
 * The satisfies clause makes the compiler reject a name that isn't a field of the employee, while
 * as const keeps the exact names for indexing the form and the saved record.
 */
const DE_VIGILANTE = [
  'cnvNumero',
  'cnvValidade',
  'reciclagemValidade',
  'cursoEscoltaValidade',
  'registroDpf',
] as const satisfies (keyof Funcionario)[]

/** As validades que os papéis trazem escritas; é por elas que os avisos tocam. */
function CamposDasValidades({ ficha }: PropsDaAba) {
  const { form, guardada, pode } = ficha
  // Turned on by the button that reveals the guard fields; nothing here turns it off, so they stay
  // open until the component is unmounted.
  const [pedidos, setPedidos] = useState(false)
  // Um supervisor também pode escoltar, e quem deixou de ser vigilante ainda tem uma data por corrigir.
  const deVigilante =
    pedidos || ehVigilante({ funcao: form.cargo }) || DE_VIGILANTE.some(campo => form[campo] || guardada?.[campo])
  return (
    <fieldset disabled={!pode.editar}>
      <SecaoDoFormulario
        id="validades"
        titulo="Validades"
        descricao="As datas que estão nos papéis. É por elas que o sistema avisa antes de vencer."
      >
        <GradeDoFormulario minimo={LARGURA_ESTREITA}>
          <DiaDaFicha ficha={ficha} campo="asoValidade" rotulo="Exame (ASO)" />
          {deVigilante && (
            <>
              <TextoDaFicha ficha={ficha} campo="cnvNumero" inputMode="numeric" />
              <DiaDaFicha ficha={ficha} campo="cnvValidade" />
              <DiaDaFicha ficha={ficha} campo="reciclagemValidade" rotulo="Formação ou reciclagem" />
              <DiaDaFicha ficha={ficha} campo="cursoEscoltaValidade" rotulo="Curso de escolta" />
              <TextoDaFicha ficha={ficha} campo="registroDpf" rotulo="Registro na PF" />
            </>
          )}
        </GradeDoFormulario>
        {!deVigilante && <BotaoAdicionar onClick={() => setPedidos(true)}>Documentos de vigilante</BotaoAdicionar>}
      </SecaoDoFormulario>
    </fieldset>
  )
}

interface PropsDaPasta {
  /**
   * The saved record, not the form: changing the job on screen doesn't alter the required papers
   * until it is saved.
   */
  pessoa: Funcionario
  podeEditar: boolean
}

function PastaDaPessoa({ pessoa, podeEditar }: PropsDaPasta) {
  const { gravar } = useGravacao()
  // This hook and the ones below run before the early returns for loading and error, since React
  // needs the same hooks in the same order on every render.
  const envio = useEnvio(pessoa.id)
  const [vendo, setVendo] = useState<{ url: string; nome: string } | null>(null)
  const [outro, setOutro] = useState('outro')
  const { data, carregando, erro } = useCollection(
    pessoa.id ? 'funcionarios_documentos' : semColecao,
    onde('funcionarioId', '==', pessoa.id),
  )
  if (carregando) return <Esqueleto linhas={4} altura="h-10" />
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os documentos')} />

  const { itens, completo } = situacaoDosPapeis(pessoa, data, diaDeHoje())
  // Required types already have their own row and button, so the "Outro papel" list leaves them
  // out.
  const exigidos = new Set(itens.map(({ exigencia }) => exigencia.tipo))
  // Copies before sorting, because sort would reorder the array handed over by the reading hook.
  // The sending times are ISO texts, so comparing them as text with b first puts the newest on
  // top.
  const maisNovos = [...data].sort((a, b) => b.enviadoEm.localeCompare(a.enviadoEm))
  const ver = ({ arquivoUrl: url, nome }: DocumentoDaPessoa) => setVendo({ url, nome })
  // Returns the action that opens a paper, or undefined when there is nothing to open. The newest
  // file of that type wins, skipping archived ones and those without an address. For the CNV, the
  // declaration recorded on the person stands in when no file qualifies, so the row can offer a
  // view without any upload.
  const verODoTipo = (tipo: string) => {
    const guardado = maisNovos.find(d => d.tipo === tipo && !d.arquivado && d.arquivoUrl)
    if (guardado) return () => ver(guardado)
    const daPf = tipo === 'cnv' && pessoa.cnvDeclaracaoUrl
    return daPf ? () => setVendo({ url: daPf, nome: 'Declaração da Polícia Federal' }) : undefined
  }

  const alternarArquivo = ({ id, arquivado, nome }: DocumentoDaPessoa) =>
    gravar(
      async () => {
        // Flips the flag and keeps both record and file. The messages below read the value from
        // before the change: true means the document was archived and has just been restored.
        await updateItem('funcionarios_documentos', id, { arquivado: !arquivado })
        return arquivado
          ? `"${nome}" voltou a contar.`
          : `"${nome}" foi arquivado: continua guardado, mas já não conta.`
      },
      'arquivar o documento',
      id,
    )

  return (
    <>
      {envio.campo}
      <SecaoDoFormulario
        id="papeis"
        titulo="Papéis que esta pessoa precisa ter"
        acoes={<Selo tom={completo === 100 ? 'ok' : 'atencao'}>{completo}% em ordem</Selo>}
      >
        <ul className="-my-2.5 divide-y divide-slate-100">
          {itens.map(estado => (
            <LinhaDaExigencia
              key={estado.exigencia.tipo}
              estado={estado}
              aoVer={estado.temPapel ? verODoTipo(estado.exigencia.tipo) : undefined}
              envio={podeEditar ? envio : null}
            />
          ))}
        </ul>
        {podeEditar && (
          <div className="flex flex-wrap items-end gap-x-3 gap-y-3 border-t border-slate-200 pt-4">
            <CampoForm label="Observação do próximo anexo" className="min-w-56 flex-1">
              <CampoTexto
                value={envio.observacao}
                autoComplete="off"
                placeholder="Ex.: cópia entregue na base"
                aoMudar={texto => envio.setObservacao(texto)}
              />
            </CampoForm>
            <CampoForm label="Outro papel" className="min-w-44">
              <Selecao
                value={outro}
                aoEscolher={setOutro}
                opcoes={Object.entries(rotulosDosPapeis)
                  .filter(([tipo]) => !exigidos.has(tipo))
                  .map(([tipo, rotulo]) => ({ id: tipo, nome: rotulo }))}
              />
            </CampoForm>
            <BotaoDeAnexar tipo={outro} temPapel={false} envio={envio} />
          </div>
        )}
      </SecaoDoFormulario>
      {data.length > 0 && (
        <SecaoDoFormulario id="arquivos" titulo="Arquivos guardados" className="mt-6">
          <ul className="-my-2 divide-y divide-slate-100">
            {maisNovos.map(documento => (
              <LinhaDoArquivo
                key={documento.id}
                documento={documento}
                aoVer={() => ver(documento)}
                aoArquivar={podeEditar ? () => void alternarArquivo(documento) : null}
              />
            ))}
          </ul>
        </SecaoDoFormulario>
      )}
      {vendo && <VisualizadorDeAnexo url={vendo.url} titulo={vendo.nome} aoFechar={() => setVendo(null)} />}
    </>
  )
}

/** A pasta da pessoa: o que a lei pede que ela tenha, o que já está guardado e até quando vale. */
export const DocumentosDaFicha = ({ ficha }: PropsDaAba) => (
  <>
    <SecaoDaPagina>
      {ficha.guardada ? (
        <PastaDaPessoa pessoa={ficha.guardada} podeEditar={ficha.pode.editar} />
      ) : (
        <NotaDoFormulario>Cadastre o colaborador para anexar os papéis dele.</NotaDoFormulario>
      )}
    </SecaoDaPagina>
    <SecaoDaPagina>
      <CamposDasValidades ficha={ficha} />
    </SecaoDaPagina>
  </>
)
