/*
 * Shows the devices collection as a searchable, tabbed table with a side panel for one device and
 * a bulk clean-up button. The collection is sorted by name, grouped by kind, narrowed by tab and
 * then by search text, and handed to the table. One context of current time, battery ladder and
 * app manifest feeds both the cells and the panel, so they judge a device alike.
 */
import { Pencil } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useAgora } from '@/data/calendario/useAgora'
import { agruparPor } from '@/data/empresa/agruparPor'
import { useCollection } from '@/data/leituras/ganchos'
import { comPontos, compararTexto } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Aparelho } from '@/shell/aparelho/aparelho'
import { ehDaCentralDeAparelhos } from '@/shell/aparelho/central'
import { useEscadaDaBateria } from '../bateria/useEscadaDaBateria'
import { useManifestoDosApps } from '../downloads/useManifestoDosApps'
import { haQuantoTempo } from '../tempo'
import { type Lugares, useLugares } from '../useLugares'
import { type AparelhoNaCentral, BateriaDoAparelho, LinhaDeBaixo, SeloDaSituacao, VersaoDoAparelho } from './celulas'
import { PainelDoAparelho } from './PainelDoAparelho'
import { confirmarLimpeza, excluirAparelhos } from './remocao'
import {
  type AbaDoAparelho,
  abaDoAparelho,
  ESPECIES_DE_APARELHO,
  estaSumido,
  nomeDoAparelho,
  situacaoDoAparelho,
} from './situacaoDoAparelho'

const POR_PAGINA = 50
/**
 * Tabs follow the key order of ESPECIES_DE_APARELHO, so a kind added there gains its tab and count
 * here.
 */
const ABAS = Object.keys(ESPECIES_DE_APARELHO) as AbaDoAparelho[]

/**
 * Builds the columns from the current context instead of keeping them constant, because the
 * status, age and battery cells depend on the clock and the ladder. A sortable column's accessor
 * may give a different value from what render shows.
 */
const colunasDaCentral = (
  contexto: Omit<AparelhoNaCentral, 'aparelho'>,
  { postos }: Lugares,
  abrir: (aparelho: Aparelho) => void,
): Coluna<Aparelho>[] => [
  {
    key: 'nome',
    header: 'Quem usa',
    sortable: true,
    cede: { peso: 2, minimoPx: 160 },
    accessor: nomeDoAparelho,
    render: aparelho => (
      <>
        <span className="font-medium">{nomeDoAparelho(aparelho)}</span>
        <LinhaDeBaixo>{comPontos(aparelho.loginUsuario, postos.get(aparelho.postoId ?? '')?.nome) || '—'}</LinhaDeBaixo>
      </>
    ),
  },
  {
    key: 'modelo',
    header: 'Aparelho',
    cede: { peso: 1, minimoPx: 120 },
    // The model moves to the lower line when a nickname takes the upper one; without a nickname it
    // appears once, on top.
    render: ({ apelido, modelo, plataforma }) => (
      <>
        {apelido || modelo || '—'}
        <LinhaDeBaixo>{comPontos(apelido && modelo, plataforma)}</LinhaDeBaixo>
      </>
    ),
  },
  {
    key: 'tipo',
    header: 'Tipo',
    render: aparelho => <Selo semPonto>{ESPECIES_DE_APARELHO[abaDoAparelho(aparelho)].rotulo}</Selo>,
  },
  {
    key: 'situacao',
    header: 'Situação',
    sortable: true,
    // Gives the label, not the key: 'Saiu' and 'Fechou o navegador' share the key 'saiu' but stay
    // apart here.
    accessor: aparelho => situacaoDoAparelho(aparelho, contexto.agora).rotulo,
    render: aparelho => <SeloDaSituacao aparelho={aparelho} {...contexto} />,
  },
  {
    key: 'acesso',
    header: 'Último acesso',
    sortable: true,
    // Hands over the raw instant, since texts such as 'ontem 23:30' and 'há 59 min' would not sort
    // by time.
    accessor: ({ ultimoAcesso }) => ultimoAcesso,
    render: ({ ultimoAcesso }) => haQuantoTempo(ultimoAcesso, contexto.agora),
  },
  { key: 'versao', header: 'Versão', render: aparelho => <VersaoDoAparelho aparelho={aparelho} {...contexto} /> },
  {
    key: 'bateria',
    header: 'Bateria',
    sortable: true,
    // The raw percentage, even when the reading is too old to be graded.
    accessor: ({ bateria }) => bateria,
    render: aparelho => <BateriaDoAparelho aparelho={aparelho} {...contexto} />,
  },
  {
    key: 'abrir',
    header: <span className="sr-only">Editar</span>,
    render: aparelho => (
      <BotaoIcone title="Ver e editar o aparelho" onClick={() => abrir(aparelho)}>
        <Pencil aria-hidden size={16} />
      </BotaoIcone>
    ),
  },
]

/**
 * Deletes the long-unseen devices after confirmation. The list comes from the whole collection, so
 * the current tab and search do not narrow it. The click captures it: the number confirmed is the
 * number attempted, even if the parent renders a new list while the dialog is open.
 */
function BotaoDeLimpeza({ sumidos }: { sumidos: readonly Aparelho[] }) {
  const avisar = useToast()
  const [limpando, setLimpando] = useState(false)
  async function limpar() {
    if (!(await confirmarLimpeza(sumidos.length))) return
    setLimpando(true)
    // A failed deletion does not reject this call but lowers the count, so the button is released
    // on the next line. With 5 devices and 1 failure it returns 4, and the error toast says 4 de
    // 5.
    const excluidos = await excluirAparelhos(sumidos)
    setLimpando(false)
    if (excluidos === sumidos.length) avisar(`${excluidos} aparelho(s) removido(s) da lista.`)
    else avisar(`${excluidos} de ${sumidos.length} removidos — os outros deram erro; tente de novo.`, 'error')
  }
  return (
    <Botao variante="secundario" disabled={limpando || !sumidos.length} onClick={limpar}>
      {limpando ? 'Excluindo…' : `Limpar sumidos há mais de 30 dias (${sumidos.length})`}
    </Botao>
  )
}

const TIPOS = ['todos', ...ABAS] as const

export function AparelhosPage() {
  const { ator } = useAuth()
  const { data, carregando, erro, semAcesso } = useCollection('aparelhos')
  const lugares = useLugares()
  const agora = useAgora()
  const contexto = { agora, escada: useEscadaDaBateria().escada, manifesto: useManifestoDosApps().versao }
  const [aba, setAba] = useVistaDaTela('tipo', TIPOS)
  const [{ busca }, filtrar] = useFiltrosDaTela({ busca: '' })
  // Holds the id rather than the device, so the open panel takes its values from the latest data.
  // Once the device leaves the collection, the lookup finds nothing and the panel is not rendered.
  const [abertoId, setAbertoId] = useState<string | null>(null)

  // Por nome: pelo último acesso, cada sinal de vida tiraria a linha de baixo do clique.
  const aparelhos = useMemo(() => data.toSorted((a, b) => compararTexto(nomeDoAparelho(a), nomeDoAparelho(b))), [data])
  // Grouped before the search is applied, so the tab counts stay put while someone types.
  const porAba = useMemo(() => agruparPor(aparelhos, abaDoAparelho), [aparelhos])
  const achados = (aba === 'todos' ? aparelhos : (porAba.get(aba) ?? [])).filter(
    ({ usuarioNome, loginUsuario, apelido, modelo }) => textoCasa(busca, usuarioNome, loginUsuario, apelido, modelo),
  )
  const aberto = aparelhos.find(({ id }) => id === abertoId)
  const abrir = ({ id }: Aparelho) => setAbertoId(id)
  // Decides whether the clean-up button and the panel's commands are rendered; with no signed-in
  // actor it is false.
  const podeMudar = !!ator && ehDaCentralDeAparelhos(ator)
  // A denied read takes precedence over a general error. Either one hides the table, so a failed
  // read is not mistaken for an empty list.
  const falha = semAcesso ?? (erro && mensagemDeErro(erro, 'ler os aparelhos'))

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Central de Aparelhos"
        subtitulo="Cada celular, tablet e navegador em que alguém entrou."
        acoes={podeMudar && <BotaoDeLimpeza sumidos={aparelhos.filter(aparelho => estaSumido(aparelho, agora))} />}
      />
      <div className="flex flex-wrap items-center justify-between gap-3">
        <Segmentos
          rotulo="Tipo de aparelho"
          valor={aba}
          aoMudar={setAba}
          opcoes={[
            { id: 'todos', nome: `Todos (${aparelhos.length})` },
            ...ABAS.map(valor => ({
              id: valor,
              nome: `${ESPECIES_DE_APARELHO[valor].aba} (${porAba.get(valor)?.length ?? 0})`,
            })),
          ]}
        />
        <CaixaDeBusca
          valor={busca}
          aoMudar={texto => filtrar({ busca: texto })}
          placeholder="Pessoa, apelido ou modelo…"
          className="w-full sm:w-72"
        />
      </div>
      {carregando && <Esqueleto linhas={6} altura="h-12" />}
      {falha && <ErroComTentar mensagem={falha} />}
      {!carregando && !falha && (
        <DataTable
          noEndereco
          columns={colunasDaCentral(contexto, lugares, abrir)}
          data={achados}
          getRowId={({ id }) => id}
          pageSize={POR_PAGINA}
          aoAbrir={abrir}
          classeDaLinha={({ bloqueado }) => bloqueado === true && 'bg-red-50!'}
          aoLimpar={busca ? () => filtrar({ busca: '' }) : undefined}
          emptyMessage={
            data.length
              ? `Nenhum aparelho deste tipo${busca ? ' com essa busca' : ''}.`
              : 'Nenhum aparelho aqui. Eles aparecem sozinhos quando alguém entra neles.'
          }
        />
      )}
      {aberto && (
        <PainelDoAparelho
          key={aberto.id}
          aparelho={aberto}
          {...contexto}
          lugares={lugares}
          podeMudar={podeMudar}
          aoFechar={() => setAbertoId(null)}
        />
      )}
    </Pagina>
  )
}
