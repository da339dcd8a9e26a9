/*
 * Runs the templates page: the company's own list, the ready-made library, and the editor when the
 * address names a template. The page reads templates, settings and user once and hands them down
 * to whichever view is showing. Each list has its own busy mark, set around every write, and the
 * editor opens only after the data has arrived. Copying from the library writes a new template
 * first and then opens it.
 */
import { FileText, Plus } from 'lucide-react'
import { useState } from 'react'
import { updateItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { novoDocumento } from '@/data/leituras/referencias'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, Painel, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useRegistroAberto } from '@/shell/inicio/useRegistroAberto'
import { useConfigAssinaturas } from '../ajustes/useConfigAssinaturas'
import type { AssinaturasConfig, ModeloDeAssinatura } from '../tipos'
import { CATEGORIAS_DA_BIBLIOTECA, DA_EMPRESA, type ModeloDaBiblioteca } from './biblioteca'
import { EditorDoModelo } from './EditorDoModelo'
import { GaleriaDeProntos } from './GaleriaDeProntos'
import { LinhaDoModelo, ocupadoCom } from './LinhaDoModelo'
import { type DadosDoModelo, type FiltroDeModelos, filtrarModelos, modeloDaBiblioteca, modeloEmBranco } from './modelo'
import { PreviaDoPronto } from './PreviaDoPronto'
import { MODELOS } from './pdfDeModeloNovo'
import { duplicarModelo, salvarModelo } from './salvarModelo'

/**
 * The keys are the values kept by `useVistaDaTela` and compared when choosing the list, so
 * renaming one means changing that comparison too.
 */
const ABAS = { meus: 'Meus modelos', prontos: 'Modelos prontos' }

/**
 * Both the starting filter and what clearing returns to; since it covers every field, clearing
 * also leaves the archived view.
 */
const SEM_FILTRO: FiltroDeModelos = { busca: '', tipo: '', categoria: '', arquivados: false }
const CATEGORIAS = [...CATEGORIAS_DA_BIBLIOTECA, DA_EMPRESA]
const TIPOS = { pdf: 'PDF', texto: 'Texto' }

/** No lugar do id, no endereço, o tipo de um modelo que ainda não existe. */
const NOVOS = { 'novo-texto': 'texto', 'novo-pdf': 'pdf' } as const
/**
 * `Object.hasOwn` looks at the object's own keys alone, so an address such as `toString` is not
 * mistaken for a new template. When true, it also narrows the type, which allows `NOVOS[aberto]`.
 */
const ehNovo = (aberto: string): aberto is keyof typeof NOVOS => Object.hasOwn(NOVOS, aberto)

/** Uma ação de cada vez, com a marca do item em que se mexe. */
function useAcoes() {
  // Called without options, unlike in the editor, so messages are left to the default handling of
  // `useGravacao`.
  const { gravar } = useGravacao()
  const [ocupado, setOcupado] = useState<string | null>(null)
  // Sets the mark, waits for the write, and clears the mark whether the answer was success or
  // failure, so a failed action does not leave the buttons locked. Returns that answer, for
  // callers that have a next step. `fazer` returns the message for success.
  async function agir(marca: string, fazer: () => Promise<string | null>, oQueSeFazia: string) {
    setOcupado(marca)
    const deuCerto = await gravar(fazer, oQueSeFazia)
    setOcupado(null)
    return deuCerto
  }
  return { ocupado, agir }
}

/**
 * Shared by both lists so that the page can spread one object into either; `autor` is the name
 * handed on to copies and new templates.
 */
interface PropsDaLista {
  modelos: readonly ModeloDeAssinatura[]
  config: AssinaturasConfig
  autor: string
  abrir: (id: string) => void
}

/**
 * Lists the company's templates through the filter. It distinguishes an empty company from a
 * filter with no results by looking at `modelos.length`, and suggests creating one only in the
 * first case.
 */
function MeusModelos({ modelos, autor, abrir }: PropsDaLista) {
  const { orgId } = useAuth()
  const [filtro, filtrar] = useFiltrosDaTela(SEM_FILTRO)
  const { ocupado, agir } = useAcoes()
  const visiveis = filtrarModelos(modelos, filtro)

  const duplicar = (modelo: ModeloDeAssinatura) =>
    agir(
      ocupadoCom.duplicar(modelo.id),
      async () => {
        await duplicarModelo(modelo, orgId ?? '', autor)
        return 'Modelo duplicado.'
      },
      'duplicar o modelo',
    )
  // `arquivado` is the present state, and the write puts that same value into `ativo`, which flips
  // it. An archived template arrives with true and gets `ativo: true`, becoming active; an active
  // one arrives with false and is archived.
  const arquivar = ({ id }: ModeloDeAssinatura, arquivado: boolean) =>
    agir(
      ocupadoCom.arquivar(id),
      async () => {
        await updateItem(MODELOS, id, { ativo: arquivado })
        return arquivado ? 'Modelo restaurado.' : 'Modelo arquivado.'
      },
      arquivado ? 'restaurar o modelo' : 'arquivar o modelo',
    )

  // The total counts only the side being viewed. With 10 templates of which 3 are archived, it is
  // 7 normally and 3 with `arquivados` on; a missing `ativo` falls among the active ones.
  return (
    <div className="flex flex-col gap-3">
      <FiltrosDaLista
        busca={
          <CaixaDeBusca valor={filtro.busca} aoMudar={busca => filtrar({ busca })} placeholder="Buscar um modelo" />
        }
        filtros={[
          { rotulo: 'Tipo', valor: filtro.tipo, opcoes: TIPOS, aoMudar: tipo => filtrar({ tipo: tipo as 'pdf' }) },
          {
            rotulo: 'Categoria',
            valor: filtro.categoria,
            opcoes: CATEGORIAS,
            todos: 'Todas',
            ordenar: false,
            aoMudar: categoria => filtrar({ categoria }),
          },
        ]}
        mostrando={visiveis.length}
        total={modelos.filter(({ ativo }) => (ativo === false) === filtro.arquivados).length}
        nomeDoItem={['modelo', 'modelos']}
        aoLimpar={() => filtrar(SEM_FILTRO)}
        extraAtivo={filtro.arquivados}
      >
        <Botao
          variante="secundario"
          aria-pressed={filtro.arquivados}
          onClick={() => filtrar({ arquivados: !filtro.arquivados })}
        >
          {filtro.arquivados ? 'Ver os ativos' : 'Ver os arquivados'}
        </Botao>
      </FiltrosDaLista>
      <Painel>
        {visiveis.length ? (
          <ul aria-label="Modelos" className="divide-y divide-slate-200">
            {visiveis.map(modelo => (
              <LinhaDoModelo
                key={modelo.id}
                modelo={modelo}
                ocupado={ocupado}
                aoEditar={() => abrir(modelo.id)}
                aoDuplicar={() => void duplicar(modelo)}
                aoArquivar={arquivado => void arquivar(modelo, arquivado)}
              />
            ))}
          </ul>
        ) : (
          <Vazio
            icone={<FileText />}
            titulo={modelos.length ? 'Nenhum modelo com esse filtro.' : 'Nenhum modelo ainda.'}
            dica={!modelos.length && 'Crie um, ou copie um dos modelos prontos e ajuste o texto.'}
          />
        )}
      </Painel>
    </div>
  )
}

/**
 * The card and the preview both copy through `usar`, so they share the same mark and are blocked
 * together.
 */
function ModelosProntos({ modelos, config, autor, abrir }: PropsDaLista) {
  const { ocupado, agir } = useAcoes()
  const [visto, setVisto] = useState<ModeloDaBiblioteca | null>(null)
  // Templates that did not come from the library contribute nothing, and repeated copies collapse
  // into one: 'a', undefined and 'a' give a set with just 'a'.
  const jaCopiados = new Set(modelos.flatMap(({ daBiblioteca }) => daBiblioteca ?? []))

  async function usar(termo: ModeloDaBiblioteca) {
    // The id is drawn before writing so that the same one can be opened afterwards.
    const { id } = novoDocumento(MODELOS)
    const copiado = await agir(
      ocupadoCom.copiar(termo.id),
      async () => {
        // `aoAbrir: null` because this copy has no earlier version; the form is built from the
        // library entry, the company's settings and the author.
        await salvarModelo({ id, aoAbrir: null, form: modeloDaBiblioteca(termo, config, autor), pdfNovo: null })
        return 'Modelo copiado: ajuste o texto à sua empresa.'
      },
      'copiar o modelo',
    )
    // A failed copy keeps the person in the gallery, since there would be no template to open.
    if (copiado) abrir(id)
  }

  return (
    <>
      <GaleriaDeProntos ocupado={ocupado} jaCopiados={jaCopiados} aoVer={setVisto} aoUsar={usar} />
      {visto && (
        <PreviaDoPronto
          termo={visto}
          ocupado={!!ocupado}
          aoUsar={() => void usar(visto)}
          aoFechar={() => setVisto(null)}
        />
      )}
    </>
  )
}

function ModeloAberto({
  aberto,
  modelos,
  config,
  autor,
  aoVoltar,
}: Omit<PropsDaLista, 'abrir'> & { aberto: string; aoVoltar: () => void }) {
  // O formulário parte do que estava guardado ao abrir; o que um colega mudar enquanto isso se junta ao salvar.
  const [inicial] = useState((): (DadosDoModelo & { id?: string }) | undefined =>
    ehNovo(aberto) ? modeloEmBranco(NOVOS[aberto], config, autor) : modelos.find(({ id }) => id === aberto),
  )
  // Reached when the address holds an id that is not in the list, for example a template removed
  // since the link was kept.
  if (!inicial)
    return (
      <Pagina>
        <Vazio
          titulo="Este modelo não existe mais."
          acao={
            <Botao variante="secundario" onClick={aoVoltar}>
              Voltar aos modelos
            </Botao>
          }
        />
      </Pagina>
    )
  // After saving, the person returns to the list, just as with the back button; the saved id is
  // not needed here.
  return <EditorDoModelo modelo={inicial} config={config} aoSalvar={aoVoltar} aoVoltar={aoVoltar} />
}

export function ModelosAssinaturaPage() {
  const modelos = useCollection('assinaturas_modelos')
  const { config, carregando } = useConfigAssinaturas()
  const { profile, user } = useAuth()
  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  // `aberto` is either a template's id or one of the keys of `NOVOS`; the buttons at the top open
  // those keys.
  const { aberto, abrir, voltar } = useRegistroAberto('modelo')
  const lendo = modelos.carregando || carregando
  // `||` rather than `??` for the author, so that an empty profile name also falls through to the
  // account's name.
  const daLista = { modelos: modelos.data, config, autor: profile?.nome || user?.displayName || '', abrir }

  // Waits for both reads because the editor captures its starting data just once: mounted earlier,
  // it would find no template and keep saying that it no longer exists. The key remounts it when
  // the address changes, so one template's draft does not pass to another. With a read error the
  // page stays on the list view, where the message and the retry are.
  if (aberto && !lendo && !modelos.erro)
    return <ModeloAberto key={aberto} {...daLista} aberto={aberto} aoVoltar={voltar} />
  return (
    <Pagina>
      <TituloDaPagina
        subtitulo="Documentos que se repetem: o texto ou o PDF, quem assina e em que ordem."
        acoes={
          <>
            <Botao variante="secundario" onClick={() => abrir('novo-pdf')}>
              Novo com PDF
            </Botao>
            <Botao icone={<Plus aria-hidden size={16} />} onClick={() => abrir('novo-texto')}>
              Novo modelo de texto
            </Botao>
          </>
        }
      />
      <Segmentos rotulo="Modelos" valor={aba} opcoes={ABAS} aoMudar={setAba} />
      {modelos.erro && <ErroComTentar mensagem={mensagemDeErro(modelos.erro, 'ler os modelos')} />}
      {lendo && <Esqueleto linhas={5} altura="h-16" />}
      {!lendo && (aba === 'meus' ? <MeusModelos {...daLista} /> : <ModelosProntos {...daLista} />)}
    </Pagina>
  )
}
