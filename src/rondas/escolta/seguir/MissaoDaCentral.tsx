/*
 * Shows one mission from plan to close and lets the central act on it. Events, alerts and trail
 * are read separately and feed both the page and the printed report, while the plan, crew and
 * status come in through the escolta prop. No handler edits the mission locally after a server
 * action: the page changes when the readings or the prop do. The status, together with podeAgir,
 * decides which buttons and notices appear.
 */
import { onde } from '@nuvem/cliente/banco'
import { ArrowLeft, Pencil, Printer, Route } from 'lucide-react'
import { Fragment, useMemo, useState } from 'react'
import { paraMs } from '@/data/calendario/fuso'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { fotoParaOPapel } from '@/data/fotos/enderecos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { formatarDistancia } from '@/data/mapa/rastro'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useSaidaDoPapel } from '@/frota/useSaidaDoPapel'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { recusaDaBaixa } from '../../cliente/baixa'
import { quandoFoi } from '../../cliente/tempos'
import { acaoDeEscolta } from '../acaoDeEscolta'
import { linhasDaMissao } from '../linhasDaMissao'
import { normalizarAlerta } from '../normalizar'
import { aindaSeEdita } from '../oQueAindaMuda'
import { relatorioDaEscolta } from '../papel/relatorioDaEscolta'
import { CORREDOR_SEM_VIGIA, corredorVigiado } from '../rota'
import { textoDaBaixa } from '../textosDaEscolta'
import type { Escolta } from '../tipos'
import { estaNaRua, ROTULOS_DO_STATUS, TOM_DO_STATUS } from '../vocabulario'
import { AlertasAbertos } from './AlertasAbertos'
import { EventosDaMissao } from './EventosDaMissao'
import { FotoDaMissao } from './FotoDaMissao'
import { GuarnicaoDaMissao } from './GuarnicaoDaMissao'
import { JanelaDaBaixa } from './JanelaDaBaixa'
import { LinkDoCliente } from './LinkDoCliente'
import { MapaDaMissao } from './MapaDaMissao'
import { OQueFaltaParaSair } from './OQueFaltaParaSair'
import { TermosAssinados } from './TermosAssinados'
import { useAcoesDaMissao } from './useAcoesDaMissao'
import { useTrilhaDaMissao } from './useTrilhaDaMissao'

interface Props {
  escolta: Escolta
  /**
   * Gates editing, cancelling, tracing the route, closing the service and the client link; going
   * back and both reports stay available without it.
   */
  podeAgir: boolean
  aoEditar: () => void
  aoVoltar: () => void
}

/**
 * Builds the report's lookup from funcionarioId to a face photo prepared for paper. With f1
 * photographed and f2 not, the result has a key for f1 alone.
 */
async function fotosDosRostos({ rostosNoInicio, fotoDoRostoNoRelatorio }: Escolta): Promise<Record<string, string>> {
  // The mission's own setting comes first: when it is off, no photo is fetched and the report gets
  // an empty lookup.
  if (!fotoDoRostoNoRelatorio) return {}
  // Photos are prepared in parallel, and one rejection rejects the whole set, which also stops the
  // report that was waiting for it.
  const lidas = await Promise.all(
    rostosNoInicio.map(async ({ funcionarioId, foto }) => [funcionarioId, foto && (await fotoParaOPapel(foto))]),
  )
  // Drops the pairs with an empty photo, whether none was recorded or fotoParaOPapel gave nothing
  // back, so a missing face is a missing key and not an empty image.
  return Object.fromEntries(lidas.filter(([, foto]) => foto))
}

/** Uma missão, do plano à baixa, como a central a segue. */
export function MissaoDaCentral({ escolta, podeAgir, aoEditar, aoVoltar }: Props) {
  const { id, codigo, status, clienteNome, saidaPrevista, rota, pontos, pontosCumpridos, ultimaPosicao, baixa } =
    escolta
  const notify = useToast()
  const identidade = useIdentidadeVisual()
  // ocupado is compared with the key given to agir. The keys used here are 'rota' and 'cancelar',
  // and the disabled tests on the buttons must repeat them exactly.
  const { agir, ocupado } = useAcoesDaMissao()
  // Renamed to keep it apart from the ocupado of the actions. A non-null value disables both
  // report buttons, so the internal and client versions are not started together.
  const { imprimir, ocupado: imprimindo } = useSaidaDoPapel('o relatório da escolta')
  // JanelaDaBaixa is mounted just while this is true, so opening it again starts with blank
  // fields.
  const [dandoBaixa, setDandoBaixa] = useState(false)
  const { trilha, leitura: daTrilha } = useTrilhaDaMissao(escolta)
  const dosEventos = useCollection('escoltas_eventos', onde('escoltaId', '==', id))
  const dosAlertas = useCollection('escoltas_alertas', onde('escoltaId', '==', id))
  // Newest first. An event whose date paraMs cannot give counts as 0 and sinks to the end of the
  // list. toSorted works on a copy, so the array held by the reading keeps its own order.
  const eventos = useMemo(
    () => dosEventos.data.toSorted((a, b) => (paraMs(b.em) ?? 0) - (paraMs(a.em) ?? 0)),
    [dosEventos.data],
  )
  const alertas = dosAlertas.data.map(alerta => normalizarAlerta(alerta, alerta.id))
  // An alert without encerradoEm is still open. The top of the page shows these alone, while the
  // report receives alertas, closed ones included.
  const abertos = alertas.filter(({ encerradoEm }) => !encerradoEm)

  // Reports its own success or failure, so agir sees it finish normally either way. That is why
  // the route button gives agir no success sentence: one there would appear even after a failed
  // tracing.
  async function tracarRota() {
    try {
      const { mensagem } = await acaoDeEscolta<typeof import('../servidor/planejarRota.acao')>({
        acao: 'planejarRota',
        escoltaId: id,
      })
      // The server's sentence has priority; an empty one falls back to the plain text.
      notify(mensagem || 'Rota traçada.')
    } catch (erro) {
      notify(`Não foi possível traçar a rota: ${mensagemDeErro(erro, 'traçar a rota')}`, 'error')
    }
  }

  // Asks for a reason before anything is sent, with limits of 3 and 500 given to the question, and
  // the reason travels with the action. Unlike tracarRota it catches nothing, so a failure goes to
  // agir.
  async function cancelar() {
    const motivo = await pedirTexto({
      titulo: `Cancelar a missão ${codigo}?`,
      mensagem: 'A guarnição, o material e as viaturas ficam livres.',
      tom: 'perigo',
      rotulo: 'Motivo',
      minimo: 3,
      maximo: 500,
      confirmar: 'Cancelar a missão',
      cancelar: 'Voltar',
    })
    // null means the question ended without a reason, and the mission is left as it was.
    if (motivo === null) return
    await agir(
      'cancelar',
      () => acaoDeEscolta<typeof import('../servidor/cancelar.acao')>({ acao: 'cancelar', escoltaId: id, motivo }),
      'Missão cancelada.',
    )
  }

  // The report draws on events, alerts and trail, so the combined state of these three readings
  // goes to useDepoisDeLer along with the builder; a new source for the report needs its reading
  // added here as well. Face photos are fetched while the report is being built, not when the page
  // opens.
  const montarRelatorio = useDepoisDeLer(
    estadoDasLeituras(dosEventos, dosAlertas, daTrilha),
    async (paraOCliente: boolean) =>
      relatorioDaEscolta({
        escolta,
        eventos,
        alertas,
        trilha,
        paraOCliente,
        fotosDosRostos: await fotosDosRostos(escolta),
        marca: marcaDaIdentidade(identidade),
      }),
  )
  // Hands over a function and not a finished report, so the building starts when imprimir calls it
  // and falls under the same busy state.
  const abrirRelatorio = (paraOCliente: boolean) => imprimir(() => montarRelatorio(paraOCliente))

  const naRua = estaNaRua(escolta)
  // Some conditions below differ on purpose of use. The distance to the route is tested with !=
  // null, so 0 is still shown. The corridor notice is tied to planejada and em_rota, whereas
  // tracing the route follows planejada or estaNaRua. The button that closes the service depends
  // on recusaDaBaixa returning no refusal for 'empresa', so that rule is not repeated here.
  return (
    <>
      <TituloDaPagina
        titulo={
          <span className="flex flex-wrap items-center gap-2">
            {codigo} <Selo tom={TOM_DO_STATUS[status]}>{ROTULOS_DO_STATUS[status]}</Selo>
          </span>
        }
        subtitulo={[clienteNome, saidaPrevista && `saída ${dataHoraBrAs(saidaPrevista)}`].filter(Boolean).join(' · ')}
        acoes={
          <>
            <Botao variante="fantasma" icone={<ArrowLeft aria-hidden size={16} />} onClick={aoVoltar}>
              Escoltas
            </Botao>
            {podeAgir && status === 'planejada' && (
              <Botao variante="fantasma" disabled={ocupado === 'cancelar'} onClick={() => void cancelar()}>
                Cancelar missão
              </Botao>
            )}
            {podeAgir && aindaSeEdita(escolta) && (
              <Botao icone={<Pencil aria-hidden size={16} />} onClick={aoEditar}>
                Editar
              </Botao>
            )}
          </>
        }
      />
      {dosAlertas.erro && <ErroComTentar mensagem={mensagemDeErro(dosAlertas.erro, 'ler os alertas desta missão')} />}
      {abertos.length > 0 && <AlertasAbertos alertas={abertos} podeAgir={podeAgir} />}
      {status === 'cancelada' && (
        <p className="text-sm text-slate-700">
          Cancelada em {dataHoraBrAs(escolta.canceladaEm)}: {escolta.motivoCancelamento}
        </p>
      )}
      {status === 'planejada' && <OQueFaltaParaSair escolta={escolta} podeAgir={podeAgir} />}
      <Indicadores
        itens={[
          { rotulo: 'Saída', valor: escolta.iniciadaEm ? quandoFoi(escolta.iniciadaEm) : '—' },
          { rotulo: 'Entrega', valor: escolta.entregueEm ? quandoFoi(escolta.entregueEm) : '—' },
          { rotulo: 'Pontos', valor: `${pontosCumpridos.length} de ${pontos.length}` },
          {
            rotulo: 'Última posição',
            valor: ultimaPosicao ? quandoFoi(ultimaPosicao.em) : '—',
            tom: ultimaPosicao?.foraCorredor ? 'grave' : 'neutro',
            apoio:
              ultimaPosicao?.distRotaM != null ? `a ${formatarDistancia(ultimaPosicao.distRotaM)} da rota` : undefined,
          },
        ]}
      />
      <div className="grid items-start gap-4 xl:grid-cols-[3fr_2fr]">
        <div className="flex min-w-0 flex-col gap-4">
          <MapaDaMissao escolta={escolta} trilha={trilha} />
          {!corredorVigiado(rota) && (status === 'planejada' || status === 'em_rota') && (
            <p className="text-sm text-amber-900">{CORREDOR_SEM_VIGIA}</p>
          )}
          <div className="flex flex-wrap items-center gap-2">
            {podeAgir && (status === 'planejada' || naRua) && (
              <Botao
                variante="secundario"
                icone={<Route aria-hidden size={16} />}
                disabled={ocupado === 'rota'}
                onClick={() => void agir('rota', tracarRota)}
              >
                {rota.fonte ? 'Traçar a rota de novo' : 'Traçar a rota'}
              </Botao>
            )}
            {podeAgir && status !== 'cancelada' && <LinkDoCliente escoltaId={id} />}
            <Botao
              variante="secundario"
              icone={<Printer aria-hidden size={16} />}
              disabled={imprimindo !== null}
              onClick={() => void abrirRelatorio(false)}
            >
              Relatório
            </Botao>
            <Botao variante="secundario" disabled={imprimindo !== null} onClick={() => void abrirRelatorio(true)}>
              Relatório do cliente
            </Botao>
          </div>
          <SecaoDaPagina>
            <CartaoTitulo>O que houve</CartaoTitulo>
            <AguardarLeitura leitura={estadoDasLeituras(dosEventos)} oQue="o que houve na missão">
              <EventosDaMissao escolta={escolta} eventos={eventos} />
            </AguardarLeitura>
          </SecaoDaPagina>
        </div>
        <div className="flex min-w-0 flex-col gap-4">
          {baixa && <BaixaDada escolta={escolta} />}
          {podeAgir && !recusaDaBaixa(escolta, 'empresa') && (
            <Botao className="self-start" onClick={() => setDandoBaixa(true)}>
              Dar baixa no serviço
            </Botao>
          )}
          <SobreAMissao escolta={escolta} />
          <SecaoDaPagina>
            <CartaoTitulo>Guarnição e material</CartaoTitulo>
            <GuarnicaoDaMissao escolta={escolta} />
          </SecaoDaPagina>
          <TermosAssinados escolta={escolta} podeAgir={podeAgir} />
        </div>
      </div>
      {dandoBaixa && <JanelaDaBaixa escolta={escolta} aoFechar={() => setDandoBaixa(false)} />}
    </>
  )
}

/**
 * The labels double as React keys, so linhasDaMissao has to give a different rotulo to each line.
 */
function SobreAMissao({ escolta }: { escolta: Escolta }) {
  // The recipient may be missing, and the photo and signature are tested one by one, so either can
  // appear without the other.
  const { recebedor, observacoes } = escolta
  return (
    <SecaoDaPagina>
      <CartaoTitulo>Missão</CartaoTitulo>
      <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-4 gap-y-1 text-sm">
        {linhasDaMissao(escolta).map(([rotulo, valor]) => (
          <Fragment key={rotulo}>
            <dt className="text-slate-600">{rotulo}</dt>
            <dd className="break-words text-slate-900">{valor}</dd>
          </Fragment>
        ))}
      </dl>
      {recebedor && (
        <div className="mt-2 flex flex-wrap items-center gap-3">
          {recebedor.foto && <FotoDaMissao caminho={recebedor.foto} rotulo="Foto de quem recebeu" />}
          {recebedor.assinaturaPng && (
            <img src={recebedor.assinaturaPng} alt="Assinatura de quem recebeu" className="max-h-20" />
          )}
        </div>
      )}
      {observacoes && <p className="mt-2 text-sm break-words whitespace-pre-line text-slate-700">{observacoes}</p>}
    </SecaoDaPagina>
  )
}

function BaixaDada({ escolta: { baixa } }: { escolta: Escolta }) {
  // The parent already tests baixa, but the type here still admits its absence; this guard narrows
  // it for textoDaBaixa and the lines below.
  if (!baixa) return null
  // The title and detail cover both kinds of close, while the signature image is drawn just when
  // the client gave it.
  const { titulo, detalhe } = textoDaBaixa(baixa)
  return (
    <section className="cartao text-sm text-slate-700">
      <h3 className="text-base font-semibold text-slate-900">{titulo}</h3>
      <p>{detalhe}</p>
      {baixa.por === 'cliente' && baixa.assinaturaPng && (
        <img src={baixa.assinaturaPng} alt="Assinatura do cliente" className="mt-2 max-h-24" />
      )}
    </section>
  )
}
