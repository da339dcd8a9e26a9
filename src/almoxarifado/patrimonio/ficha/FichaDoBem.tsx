/*
 * Shows one item of the acervo in a drawer: state, alerts, photos, documents, data and timeline,
 * with the actions the signed-in person may take. FichaDoBem finds the item by id and hands it to
 * FichaAberta, which reads the item's events and attachments. The events feed the open order, the
 * possible actions, the printouts and the timeline alike. Choosing an action or a reversal sets a
 * piece of state that mounts the matching window over the drawer. DadosDoBem lays out the
 * remaining fields and leaves out the empty ones.
 */
import { onde } from '@nuvem/cliente/banco'
import { recusarSe } from '@nuvem/comum/erros'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { deleteItem, updateItem } from '@/data/gravacao/itens'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { BotaoRemover } from '@/data/ui/formulario/linhas'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { alertasDoAtivo } from '../../bens/alertas'
import { conselhoDeTroca, custoDoBem } from '../../bens/custoDoBem'
import { diasDesde } from '../../bens/diasDoBem'
import { acharTipoDoCatalogo, camposDoTipo, valorDoCampo } from '../../bens/fichaTecnica'
import { eventosEfetivos, ordenarEventosDoAtivo } from '../../bens/historico'
import { ondeEstaOBem } from '../../bens/ondeEstaOBem'
import { abrirFichaDoBem } from '../../bens/papeisDoPatrimonio'
import { cadastraBens, cuidaDosAnexos, editaBens, tiraAnexos } from '../../bens/quemGravaBens'
import { condicoesDoBem, rotulosDaCriticidade, rotulosDaPropriedade } from '../../bens/vocabulario'
import { enviarAnexo, gravarAnexo, TIPOS_DE_ANEXO } from '../../cadastrar/bem/anexos'
import { fraseDaOs, ordemAbertaDoBem } from '../../consertar/ordens'
import { useMarcaDaEmpresa } from '../../dados/useMarcaDaEmpresa'
import { quemTemOBem, useMarcaDeQuemTem } from '../../dados/useMarcaDeQuemTem'
import type { AnexoDoBem, Ativo, CondicaoDoBem, EventoDoAtivo } from '../../tipos'
import { SeloDoEstado } from '../SeloDoEstado'
import type { Acervo } from '../useAcervo'
import { ACOES_DA_FICHA, type AcaoDaFicha, acoesDaFicha, podeRegistrarEvento } from './acoesDaFicha'
import { GaleriaDoBem } from './GaleriaDoBem'
import { JanelaDaAcao } from './JanelaDaAcao'
import { JanelaDoEstorno } from './JanelaDoEstorno'
import { LinhaDoEvento } from './LinhaDoEvento'
import { imprimirTermoDaEntrega } from './termoDaEntregaFeita'

interface Props {
  ativoId: string
  acervo: Acervo
  aoFechar: () => void
  /**
   * The three callbacks below receive the whole item as it stands in the current render, not its
   * id.
   */
  aoEditar: (ativo: Ativo) => void
  aoDuplicar: (ativo: Ativo) => void
  aoEtiquetar: (ativo: Ativo) => void
}

/**
 * How many actions get a button of their own; the rest go into the "Outras" menu. With five
 * possible actions, two become buttons and three go into the menu, and with two or fewer there is
 * no menu.
 */
const ACOES_A_VISTA = 2

export function FichaDoBem({ ativoId, acervo, aoFechar, ...acoes }: Props) {
  // The item is looked up again on each render, so the open drawer follows changes to
  // acervo.ativos. When nothing matches, a skeleton shows while the acervo is loading and the
  // warning appears only afterwards, so a slow reading is not taken for an unknown label.
  const ativo = acervo.ativos.find(({ id }) => id === ativoId)
  // The key remounts the drawer when the id changes. Otherwise an action or reversal window left
  // open for one item would carry over to the next.
  if (ativo) return <FichaAberta key={ativo.id} ativo={ativo} acervo={acervo} aoFechar={aoFechar} {...acoes} />
  return (
    <Gaveta aberto titulo="Ficha do bem" aoFechar={aoFechar}>
      {acervo.carregando ? (
        <Esqueleto linhas={6} altura="h-12" />
      ) : (
        <Aviso>Esta etiqueta não é de nenhum bem desta empresa, ou o bem não está entre os que você vê.</Aviso>
      )}
    </Gaveta>
  )
}

/**
 * Receives an item already found, so its hooks can use ativo.id unconditionally. That is why the
 * lookup sits in FichaDoBem and the two readings by ativoId sit here.
 */
function FichaAberta({
  ativo,
  acervo,
  aoFechar,
  aoEditar,
  aoDuplicar,
  aoEtiquetar,
}: Omit<Props, 'ativoId'> & { ativo: Ativo }) {
  const { ator } = useAuth()
  const avisar = useToast()
  // The brand depends on who holds the item and on the day. Its reading is kept apart as daMarca
  // because printing the ficha depends on it as well as on the history.
  const { marca, leitura: daMarca } = useMarcaDeQuemTem(quemTemOBem(ativo), hoje())
  const marcaDe = useMarcaDaEmpresa()
  // Kept whole before data is taken out of it, because estadoDasLeituras works on the reading
  // itself to give the loading and error state.
  const historia = useCollection('ativos_eventos', onde('ativoId', '==', ativo.id))
  const { data: eventos } = historia
  const leituraDaHistoria = estadoDasLeituras(historia)
  const leituraDosAnexos = useCollection('patrimonio_anexos', onde('ativoId', '==', ativo.id))
  const { data: anexos, carregando: lendoAnexos } = leituraDosAnexos
  const { erro: erroDosAnexos } = estadoDasLeituras(leituraDosAnexos)
  const { gravar } = useGravacao()
  // Null means no window is open. Both the buttons and the menu write here, and closing the window
  // sets it back to null.
  const [acao, setAcao] = useState<AcaoDaFicha | null>(null)
  const [estornando, setEstornando] = useState<EventoDoAtivo | null>(null)
  const { ctx } = acervo.catalogo
  // Worked out from the orders of the acervo together with this item's events, so it can change
  // when either reading does. The result is shown as a sentence near the top and passed on to the
  // action window.
  const ordemAberta = ordemAbertaDoBem(acervo.ordens, ativo.id, eventos)
  const alertas = alertasDoAtivo(ativo, ctx.agoraMs, ctx)
  // Order matters here: the first two become visible buttons and the very first gets the primary
  // look. Without a signed-in person the list is empty and neither buttons nor menu appear.
  const possiveis = ator ? acoesDaFicha(ativo, ator, eventos) : []
  // Kept as a Set of ids so that each timeline row can look up its own event cheaply. The rows
  // still come from the full list of events, not from this reduced one.
  const efetivos = new Set(eventosEfetivos(eventos).map(({ id }) => id))
  // Photos are left to GaleriaDoBem, which receives the full list of attachments and does its own
  // filtering.
  const documentos = anexos.filter(({ tipo }) => tipo !== 'foto')
  // One permission governs removal in both places: the photos in the gallery and the rows of the
  // document list.
  const podeRemover = !!ator && tiraAnexos(ator)

  // A second useGravacao, separate from the one that removes documents, so the print button is
  // disabled by its own progress and not by a removal under way.
  const papel = useGravacao()
  // The history and brand readings are merged into one state because the printed ficha uses both.
  // Printing from only one of them could put out a sheet with a partial history or without the
  // right brand. Whatever abrirFichaDoBem returns goes through recusarSe, so a problem there is
  // reported by way of papel.gravar.
  const imprimir = useDepoisDeLer(estadoDasLeituras(leituraDaHistoria, daMarca), () => {
    recusarSe(abrirFichaDoBem({ ativo, eventos, ctx, marca }))
    return null
  })

  async function imprimirTermo(evento: EventoDoAtivo) {
    // Resolves to a text when the term could not be printed, and that text goes to an error toast.
    // A falsy result means nothing needs saying. The brand is passed as the function marcaDe, not
    // as the marca of the present holder, since the event may concern someone who no longer has
    // the item.
    const problema = await imprimirTermoDaEntrega(evento, { ativo, eventos, config: acervo.config, marcaDe })
    if (problema) avisar(problema, 'error')
  }

  async function removerDocumento(id: string, nome: string) {
    // The question comes before gravar, so cancelling leaves no recording started and no message
    // behind.
    const certeza = await pedirConfirmacao({ titulo: `Remover "${nome}"?`, tom: 'perigo', confirmar: 'Remover' })
    if (!certeza) return
    await gravar(
      async () => {
        // Awaited, so the text returned below is reached only once the deletion has gone through;
        // a failure rejects into gravar instead.
        await deleteItem('patrimonio_anexos', id)
        return 'Documento removido.'
      },
      'remover o documento',
      id,
    )
  }

  // Handed to GaleriaDoBem, whose fazer awaits it. For that reason it catches nothing: a failed
  // deletion must reject to reach the message under the photos. Cancelling resolves normally and
  // shows no error. The gallery's buttons stay disabled while the question is open, because it is
  // part of the awaited work.
  async function removerFoto({ id }: AnexoDoBem) {
    const certeza = await pedirConfirmacao({ titulo: 'Remover esta foto?', tom: 'perigo', confirmar: 'Remover' })
    if (certeza) await deleteItem('patrimonio_anexos', id)
  }

  // Permissions reach the gallery as absent callbacks: without the right to attach or edit,
  // aoAnexar or aoEscolherCapa is undefined and its button is not drawn. Choosing a cover writes
  // both capaAnexoId and capaUrl in one update, so the id and the picture shown elsewhere stay in
  // step; the miniature is preferred and the full image stands in for it. The timeline shows its
  // skeleton only while there are no events yet, so a reload keeps rows already on screen.
  // Reversal is offered per event, according to its type.
  return (
    <Gaveta
      aberto
      largura="max-w-[44rem]"
      titulo={`${ativo.patrimonio} · ${ativo.categoria}`}
      subtitulo={[ativo.marca, ativo.modelo].filter(Boolean).join(' ')}
      aoFechar={aoFechar}
      rodape={
        <>
          <Botao variante="fantasma" disabled={papel.gravando} onClick={() => papel.gravar(imprimir)}>
            Imprimir a ficha
          </Botao>
          <Botao variante="fantasma" onClick={() => aoEtiquetar(ativo)}>
            Etiqueta
          </Botao>
          {ator && cadastraBens(ator) && (
            <Botao variante="fantasma" onClick={() => aoDuplicar(ativo)}>
              Duplicar
            </Botao>
          )}
          {ator && editaBens(ator) && (
            <Botao variante="secundario" onClick={() => aoEditar(ativo)}>
              Editar
            </Botao>
          )}
        </>
      }
    >
      <div className="flex flex-col gap-5">
        <div className="grid grid-cols-[7rem_1fr] gap-4 sm:grid-cols-[12rem_1fr]">
          <GaleriaDoBem
            anexos={anexos}
            capaAnexoId={ativo.capaAnexoId}
            capaUrl={ativo.capaUrl}
            carregando={lendoAnexos}
            podeRemover={podeRemover}
            aoAnexar={
              ator && cuidaDosAnexos(ator)
                ? async ({ arquivo, miniatura }) =>
                    gravarAnexo(
                      ativo.id,
                      await enviarAnexo(ativo.id, arquivo, 'foto', miniatura),
                      ator,
                      ativo.clienteId ?? null,
                    )
                : undefined
            }
            aoRemover={removerFoto}
            aoEscolherCapa={
              ator && editaBens(ator)
                ? ({ id, miniaturaUrl, url }) =>
                    updateItem('ativos', ativo.id, { capaAnexoId: id, capaUrl: miniaturaUrl || url })
                : undefined
            }
          />
          <div className="flex min-w-0 flex-col gap-3">
            <p className="flex flex-wrap items-center gap-2 text-sm">
              <SeloDoEstado ativo={ativo} />
              <span className="min-w-0 break-words">{ondeEstaOBem(ativo)}</span>
            </p>
            {ordemAberta && <p className="text-sm text-slate-700">{fraseDaOs(ordemAberta, hoje())}</p>}
            {alertas.length > 0 && (
              <ul className="flex flex-col gap-1">
                {alertas.map(({ id, texto, nivel }) => (
                  <li key={id}>
                    <Selo quebra tom={nivel === 'grave' ? 'grave' : 'atencao'}>
                      {texto}
                    </Selo>
                  </li>
                ))}
              </ul>
            )}
          </div>
        </div>
        <div className="flex flex-wrap gap-2">
          {possiveis.slice(0, ACOES_A_VISTA).map((possivel, i) => (
            <Botao key={possivel} variante={i === 0 ? 'primario' : 'secundario'} onClick={() => setAcao(possivel)}>
              {ACOES_DA_FICHA[possivel].rotulo}
            </Botao>
          ))}
          {possiveis.length > ACOES_A_VISTA && (
            <MenuDeAcoes
              rotulo="Outras"
              rotuloAcessivel="Outras ações"
              alinhar="esquerda"
              itens={possiveis.slice(ACOES_A_VISTA).map(possivel => ({
                id: possivel,
                rotulo: ACOES_DA_FICHA[possivel].rotulo,
                perigo: possivel === 'baixa',
                // The menu does the same as the visible buttons: it only opens the window, and
                // nothing is recorded by the click itself.
                aoClicar: () => setAcao(possivel),
              }))}
            />
          )}
        </div>
        <DadosDoBem ativo={ativo} acervo={acervo} />
        {erroDosAnexos && <ErroComTentar mensagem={`Não consegui ler as fotos e os documentos: ${erroDosAnexos}`} />}
        {documentos.length > 0 && (
          <section>
            <h4 className="mb-1 text-sm font-semibold text-slate-900">Documentos</h4>
            <ul className="divide-y divide-slate-100 text-sm">
              {documentos.map(({ id, nome, url, tipo }) => (
                <li key={id} className="flex flex-wrap items-center gap-x-2 py-1.5">
                  <a href={url} target="_blank" rel="noreferrer" className="font-medium text-marca-700 hover:underline">
                    {nome}
                  </a>
                  <span className="mr-auto text-slate-600">{TIPOS_DE_ANEXO[tipo]}</span>
                  {podeRemover && (
                    <BotaoRemover aria-label={`Remover ${nome}`} onClick={() => removerDocumento(id, nome)} />
                  )}
                </li>
              ))}
            </ul>
          </section>
        )}
        <section>
          <h4 className="text-sm font-semibold text-slate-900">Linha do tempo</h4>
          {leituraDaHistoria.erro ? (
            <ErroComTentar mensagem={`Não consegui ler o que houve com este bem: ${leituraDaHistoria.erro}`} />
          ) : leituraDaHistoria.carregando && !eventos.length ? (
            <Esqueleto linhas={3} altura="h-12" />
          ) : (
            <ul className="divide-y divide-slate-100">
              {ordenarEventosDoAtivo(eventos)
                .reverse()
                .map(evento => (
                  <LinhaDoEvento
                    key={evento.id}
                    evento={evento}
                    efetivos={efetivos}
                    aoEstornar={ator && podeRegistrarEvento(ator, evento.tipo) ? setEstornando : undefined}
                    aoImprimirTermo={imprimirTermo}
                  />
                ))}
            </ul>
          )}
        </section>
      </div>
      {acao && (
        <JanelaDaAcao
          acao={acao}
          ativo={ativo}
          ordemAberta={ordemAberta}
          acervo={acervo}
          eventos={eventos}
          aoFechar={() => setAcao(null)}
        />
      )}
      {estornando && <JanelaDoEstorno ativo={ativo} evento={estornando} aoFechar={() => setEstornando(null)} />}
    </Gaveta>
  )
}

/**
 * Zero and undefined both give an empty text, which makes DadosDoBem drop the row. An item with no
 * repair costs therefore has no "Em consertos" line, rather than one showing zero.
 */
const dinheiro = (centavos: number | undefined): string => (centavos ? formatarCentavos(centavos) : '')

/**
 * Builds every label and value pair first and filters at render time, so a new field only needs an
 * entry in dados. An entry whose value is empty, undefined or false takes no space in the grid.
 */
function DadosDoBem({ ativo, acervo }: { ativo: Ativo; acervo: Acervo }) {
  const { agoraMs, catalogo, camposExtras } = acervo.catalogo
  const custo = custoDoBem(ativo, agoraMs)
  const conselho = conselhoDeTroca(custo)
  const dias = diasDesde(ativo.vistoEm, agoraMs)
  const { propriedade = 'empresa', criticidade, condicao, clienteProprietarioId, locador } = ativo
  // The owner's name comes from the client list when the item belongs to a client, and from
  // locador in the other cases. If neither gives a name, the "De quem é" row shows just the kind
  // of ownership.
  const dono = propriedade === 'cliente' ? acervo.clientePorId.get(clienteProprietarioId ?? '')?.nome : locador
  const dados: [rotulo: string, valor: string | undefined | false][] = [
    ['Visto', dias === null ? 'nunca' : dias <= 0 ? 'hoje' : `há ${dias} dia(s)`],
    ['Posto de que é', ativo.postoBaseNome],
    ['Série', ativo.serie],
    ['IMEI', ativo.imei],
    ['Linha', [ativo.numeroLinha, ativo.operadora].filter(Boolean).join(' ')],
    ['Plaqueta antiga', ativo.codigoAntigo],
    ['Condição', condicao && (condicoesDoBem[condicao as CondicaoDoBem] ?? condicao)],
    ['De quem é', [rotulosDaPropriedade[propriedade], dono].filter(Boolean).join(' · ')],
    ['Importância', criticidade && rotulosDaCriticidade[criticidade]],
    ['Lugar', ativo.localDetalhado],
    ...camposDoTipo(acharTipoDoCatalogo(ativo.categoria, catalogo), camposExtras).map(campo => {
      // Fields defined for the category sit between the identification rows and the purchase rows,
      // in the order camposDoTipo gives them.
      const valor = valorDoCampo(ativo, campo)
      // A date that diaBr cannot put into words is shown as it was stored, so the information is
      // not lost.
      const escrito = campo.tipo === 'data' ? diaBr(valor) || valor : valor
      // The unit is joined only when there is a value: "12" with unit "V" gives "12 V", while an
      // empty value stays empty and the row disappears instead of showing a lone "V".
      return [campo.rotulo, escrito && [escrito, campo.unidade].filter(Boolean).join(' ')] as [string, string]
    }),
    ['Comprado em', diaBr(ativo.dataAquisicao)],
    ['Fornecedor', [ativo.fornecedor, ativo.notaFiscal && `NF ${ativo.notaFiscal}`].filter(Boolean).join(' · ')],
    ['Garantia até', diaBr(ativo.garantiaAte)],
    ['Seguro até', [diaBr(ativo.seguroAte), ativo.seguradora].filter(Boolean).join(' · ')],
    ['Custou', dinheiro(custo.aquisicaoCentavos)],
    ['Em consertos', dinheiro(custo.manutencaoCentavos)],
    ['Vale hoje', dinheiro(custo.valorContabilCentavos)],
    ['Observações', ativo.observacoes],
  ]
  return (
    <section>
      <dl className="grid grid-cols-2 gap-x-4 gap-y-2.5 text-sm sm:grid-cols-3">
        {dados.map(
          ([rotulo, valor]) =>
            valor && (
              <div key={rotulo} className="min-w-0">
                <dt className="text-xs text-slate-600">{rotulo}</dt>
                <dd className="break-words text-slate-900">{valor}</dd>
              </div>
            ),
        )}
      </dl>
      {conselho && (
        <Aviso gravidade="info" className="mt-3">
          {conselho}
        </Aviso>
      )}
    </section>
  )
}
