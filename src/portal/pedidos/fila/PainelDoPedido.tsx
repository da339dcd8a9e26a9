/*
 * Shows one request in a drawer, with its data, files, history and the actions of those who may
 * answer. PainelDoPedido reads the document, passes it through lerPedidosDoPortal and hands the
 * result to OPedido, which lays out the parts. Opening, taking over, noting and fetching a file go
 * through chamarPortalPedidoDecidir with a different acao. None of them changes the request on
 * screen directly: what is shown comes from the document that useDoc delivers.
 */
import { Paperclip } from 'lucide-react'
import { useEffect, useState } from 'react'
import { tamanhoEmTexto } from '@/data/arquivos/tamanho'
import { hoje } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { porQueNaoAparece } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { TITULOS_DOS_EVENTOS } from '../andamento'
import { linhasDosDados, MAXIMO_DO_TEXTO_DO_PEDIDO } from '../dadosDoPedido'
import { nomeDoTipo } from '../especies'
import { ESTADOS_NA_FILA, lerPedidosDoPortal, rotuloDoPrazo } from '../fila'
import { type AnexoRecebido, abrirAnexoRecebido } from '../prepararArquivo'
import type { AnexoDoPedido, PedidoDoPortal } from '../tipos'
import { chamarPortalPedidoDecidir } from './chamarPortalPedidoDecidir'
import { RespostaAoPedido } from './RespostaAoPedido'
import { usePodeNosPedidos } from './usePodeNosPedidos'

function AnexosDoPedido({ pedido: { id, anexos } }: { pedido: PedidoDoPortal }) {
  const { gravar, gravando } = useGravacao()
  // Holds the image on display; its url is an object URL, which keeps the file in memory until it
  // is revoked.
  const [foto, setFoto] = useState<AnexoRecebido | null>(null)
  // This exit has to stay below the hooks, since React needs them called in the same order on each
  // render.
  if (!anexos.length) return null

  // Revokes the url before forgetting it, because afterwards there would be no reference left to
  // release it by.
  const fechar = () => {
    if (foto) URL.revokeObjectURL(foto.url)
    setFoto(null)
  }
  // The content is fetched on the click, not with the request. An image opens in the window below
  // and another kind of file is downloaded. While one is on its way gravando disables the buttons,
  // so two files are not fetched at once from here.
  const abrir = ({ id: anexoId }: AnexoDoPedido) =>
    gravar(async () => {
      const resposta = await chamarPortalPedidoDecidir({ acao: 'verAnexo', id, anexoId })
      // The call answers several actions, so the shape is checked before use; a reply without
      // content ends quietly.
      if (!('base64' in resposta)) return null
      const recebido = abrirAnexoRecebido(resposta)
      if (recebido.imagem) setFoto(recebido)
      else {
        // A link that is not put on the page is enough to start a download under the file's own
        // name.
        const link = document.createElement('a')
        link.href = recebido.url
        link.download = recebido.nome
        link.click()
        // Revoking right after the click could cut off a download that the browser has not yet
        // begun to read, so the url lives ten seconds more.
        setTimeout(() => URL.revokeObjectURL(recebido.url), 10_000)
      }
      return null
    }, 'abrir o arquivo')

  return (
    <BlocoDaJanela titulo="Arquivos">
      <ul className="flex flex-col gap-2">
        {anexos.map(anexo => (
          <li key={anexo.id} className="flex flex-wrap items-center gap-x-3">
            <Botao
              variante="secundario"
              icone={<Paperclip aria-hidden size={16} />}
              disabled={gravando}
              onClick={() => void abrir(anexo)}
            >
              <span className="truncate">{anexo.nome}</span>
            </Botao>
            <span className="text-xs text-slate-600">
              {tamanhoEmTexto(anexo.bytes)}, {anexo.lado === 'pessoa' ? 'da pessoa' : 'da empresa'}
            </span>
          </li>
        ))}
      </ul>
      <Janela open={!!foto} aoFechar={fechar} title={foto?.nome} size="lg">
        <img src={foto?.url} alt={foto?.nome} className="mx-auto max-h-[70dvh] rounded-md" />
      </Janela>
    </BlocoDaJanela>
  )
}

/**
 * Shows the entries in the reverse of their stored order; toReversed makes a copy, so the
 * request's own list is not turned around. An entry without a name is credited by its side:
 * 'pessoa' reads as the portal, the rest as the system. Notes get an amber background to stand
 * apart from the other events.
 */
const LinhaDoTempo = ({ linha }: Pick<PedidoDoPortal, 'linha'>) => (
  <BlocoDaJanela titulo="O que já houve">
    <ol className="flex flex-col gap-3 border-l-2 border-slate-200 pl-4">
      {linha.toReversed().map(({ evento, em, porNome, lado, texto, textoLiberado }) => (
        <li key={`${evento}${em}`} className={evento === 'nota' ? 'rounded-md bg-amber-50 px-3 py-2' : undefined}>
          <p className="text-sm font-medium text-slate-900">{TITULOS_DOS_EVENTOS[evento]}</p>
          <p className="text-xs text-slate-600">
            {[dataHoraBr(em), porNome ?? (lado === 'pessoa' ? 'pelo portal' : 'pelo sistema')].join(', ')}
          </p>
          {texto && <p className="mt-1 text-sm break-words whitespace-pre-line text-slate-700">{texto}</p>}
          {textoLiberado && (
            <p className="text-xs text-amber-800">Enviado apesar de uma palavra que soa como acusação.</p>
          )}
        </li>
      ))}
    </ol>
  </BlocoDaJanela>
)

/**
 * Everything that acts on the request sits behind pode.responder; without it the panel is for
 * reading. Assumir appears while the request is open and not yet with this user, so it also serves
 * to take it over from a colleague. Anotar stays available after the request is closed.
 */
function OPedido({ pedido }: { pedido: PedidoDoPortal }) {
  const { uid } = useAuth()
  const pode = usePodeNosPedidos()
  const { gravar, gravando } = useGravacao()
  const { id, tipo, dados, nomes, estado, aberto, urgente, protocolo, criadoEm, responsavelUid, responsavelNome } =
    pedido
  // Worked out again on each render, with the same function as the list, so panel and queue give
  // the same wording. Here both the overdue and the due-today tones come out red.
  const prazo = rotuloDoPrazo(pedido, hoje())
  const linhas = linhasDosDados(tipo, dados, nomes)

  async function anotar() {
    const texto = await pedirTexto({
      titulo: 'Anotação interna',
      mensagem: 'Só a equipe a lê: a pessoa não a vê no portal.',
      rotulo: 'Anotação',
      minimo: 1,
      maximo: MAXIMO_DO_TEXTO_DO_PEDIDO,
      confirmar: 'Anotar',
    })
    // An empty answer from the question sends nothing.
    if (texto)
      await gravar(async () => {
        await chamarPortalPedidoDecidir({ acao: 'anotar', id, texto })
        return 'Anotação guardada.'
      }, 'guardar a anotação')
  }
  // The new owner is not set here; the name changes when the updated document arrives.
  const assumir = () =>
    gravar(async () => {
      await chamarPortalPedidoDecidir({ acao: 'assumir', id })
      return 'O pedido está com você.'
    }, 'assumir o pedido')

  return (
    <>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2 text-sm">
        <Selo tom={ESTADOS_NA_FILA[estado].tom}>{ESTADOS_NA_FILA[estado].rotulo}</Selo>
        {urgente && aberto && <Selo tom="grave">Urgente</Selo>}
        {prazo.texto && (
          <span className={prazo.tom === 'neutro' ? 'text-slate-600' : 'font-semibold text-red-700'}>
            {prazo.texto}
          </span>
        )}
        <span className="text-slate-600">
          nº {protocolo}, de {dataHoraBr(criadoEm)}
        </span>
      </div>
      {tipo === 'perda_do_celular' && (
        <Aviso gravidade="info" className="mt-3">
          Com este pedido, o portal da pessoa foi bloqueado. Para ela voltar, gere um link novo em{' '}
          <LinkDeRota to="/app/portal-colaborador">Acesso dos colaboradores</LinkDeRota>.
        </Aviso>
      )}
      {linhas.length > 0 && (
        <BlocoDaJanela titulo="O que a pessoa pediu">
          <dl className="flex flex-col gap-2.5 text-sm">
            {linhas.map(({ rotulo, valor }) => (
              <div key={rotulo}>
                <dt className="text-xs text-slate-600">{rotulo}</dt>
                <dd className="break-words whitespace-pre-line text-slate-900">{valor}</dd>
              </div>
            ))}
          </dl>
        </BlocoDaJanela>
      )}
      <AnexosDoPedido pedido={pedido} />
      {pode.responder && (
        <div className="mt-5 flex flex-wrap items-center gap-2">
          <span className="mr-auto text-sm text-slate-600 max-sm:w-full">
            {responsavelNome ? `Com ${responsavelUid === uid ? 'você' : responsavelNome}` : 'Ninguém cuida dele ainda'}
          </span>
          {aberto && responsavelUid !== uid && (
            <Botao variante="secundario" disabled={gravando} onClick={() => void assumir()}>
              Assumir
            </Botao>
          )}
          <Botao variante="secundario" disabled={gravando} onClick={() => void anotar()}>
            Anotar
          </Botao>
        </div>
      )}
      {pode.responder && <RespostaAoPedido pedido={pedido} />}
      <LinhaDoTempo linha={pedido.linha} />
    </>
  )
}

export function PainelDoPedido({ id, aoFechar }: { id: string; aoFechar: () => void }) {
  const { data, carregando, erro, semCopia } = useDoc('portal_pedidos', id)
  // The reader takes a list, so the single document is wrapped in one. With no document, or one
  // lacking id, type or state, pedido is undefined and the drawer falls to its other branches.
  const [pedido] = lerPedidosDoPortal(data ? [data] : [])
  const novo = pedido?.estado === 'enviado'
  // Records that the team has opened a new request. The effect depends on novo, not on the whole
  // request, so other changes to the document do not send it again, and once the state leaves
  // 'enviado' it does nothing. A failure only goes to the console, since the request can be read
  // all the same.
  useEffect(() => {
    if (novo)
      chamarPortalPedidoDecidir({ acao: 'abrir', id }).catch(falha =>
        console.error('pedidos do portal: a abertura não ficou registrada', falha),
      )
  }, [novo, id])
  // A request at hand is tested first, so it stays on screen even if an error or a new loading is
  // reported beside it. The empty notice comes last, when reading has ended without a usable
  // document.
  return (
    <Gaveta
      aberto
      comVoltar
      aoFechar={aoFechar}
      titulo={pedido ? nomeDoTipo(pedido.tipo) : 'Pedido'}
      subtitulo={pedido && [pedido.funcionarioNome, pedido.funcao, pedido.postoNome].filter(Boolean).join(' · ')}
    >
      {pedido ? (
        <OPedido pedido={pedido} />
      ) : erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'abrir o pedido')} />
      ) : carregando ? (
        <Esqueleto linhas={6} />
      ) : (
        <Vazio titulo={porQueNaoAparece({ semCopia }, 'este pedido')} />
      )}
    </Gaveta>
  )
}
