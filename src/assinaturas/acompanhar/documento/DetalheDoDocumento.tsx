/*
 * Shows one signature document with its people, facts, evidence and history, and hosts the actions
 * on it. DetalheDoDocumento reads the envelope and hands it to Documento, which derives the
 * situation, whose turn it is and the guards from that envelope and three further collections.
 * Those derived values decide which buttons and banners appear. Actions go through one shared
 * acoes object, and those needing more input open a window described by the janela state.
 */
import { onde } from '@nuvem/cliente/banco'
import { ArrowLeft, BellRing, FileText } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useAgora } from '@/data/calendario/useAgora'
import { porQueNaoAparece } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { type ArquivoDoVisor, VisorDoDocumento } from '../../campos/VisorDoDocumento'
import { estaNaLixeira, guardadoPorProcesso, guardasDaPessoa, guardasEmNomeDe } from '../../envelope/guarda'
import { evidenciasDoHistorico, nomesNaHora } from '../../envelope/historico'
import { entregaOSistema, quemEstaNaVez, situacaoAtual, tituloDo } from '../../envelope/situacao'
import { SeloDaEtiqueta } from '../../organizar/SeloDaEtiqueta'
import { ChipDaSituacao } from '../../pecas/ChipDaSituacao'
import type { Envelope } from '../../tipos'
import { useQuemAge } from '../useQuemAge'
import { FaixaDaLixeira } from './FaixaDaLixeira'
import { FatosDoDocumento } from './FatosDoDocumento'
import { JanelaAberta, type QualJanela } from './JanelaAberta'
import { LinhaDoHistorico } from './LinhaDoHistorico'
import { ListaDeEvidencias } from './ListaDeEvidencias'
import { MenuDoDocumento } from './MenuDoDocumento'
import { PessoaDoDocumento } from './PessoaDoDocumento'
import { useAcoesDoDocumento } from './useAcoesDoDocumento'

/** O que ficou pronto vem antes do que se enviou. */
function arquivosDe(envelope: Envelope): ArquivoDoVisor[] {
  // With a final file, a certified one and two originals, the viewer gets four entries in that
  // order. Absent files add nothing, so a document still in progress lists just its originals.
  const { final, digital, documentos = [] } = envelope
  // The finished files take the document's title; inside the map below, nome is instead each
  // original's own name.
  const nome = tituloDo(envelope)
  return [
    ...(final ? [{ chave: 'final', caminho: final.caminho, nome, rotulo: 'Documento final' }] : []),
    ...(digital ? [{ chave: 'digital', caminho: digital.caminho, nome, rotulo: 'Com certificado' }] : []),
    ...documentos.map(({ id, caminho, nome }) => ({ chave: id, caminho, nome, rotulo: nome })),
  ]
}

interface Props {
  envelope: Envelope
  aoVoltar: () => void
}

/**
 * Relies on an envelope already loaded; the loading and missing cases are settled by
 * DetalheDoDocumento.
 */
function Documento({ envelope, aoVoltar }: Props) {
  const { id, signatarios = [], lixeira, erroNaSelagem, arquivadoEm } = envelope
  // One instant per render, shared by the situation, the trash banner and the open window, so they
  // cannot disagree about a deadline.
  const agora = new Date(useAgora()).toISOString()
  const { envia, ehAdmin } = useQuemAge()
  // acoes.ocupado names the running action: any value disables the other buttons, and a specific
  // one such as 'lembrar' changes that button's text.
  const acoes = useAcoesDoDocumento(id)
  const [janela, setJanela] = useState<QualJanela | null>(null)
  const [lendo, setLendo] = useState(false)
  // History lives in its own collection, linked by envelopeId. The history card is hidden while
  // this loads or fails; the evidence list receives both states and is where they are passed on.
  const historico = useCollection('assinaturas_historico', onde('envelopeId', '==', id))
  const etiquetas = useCollection('assinaturas_etiquetas')
  const guardas = useCollection('assinaturas_guardas')

  // Copies before sorting, since the array belongs to the reading hook. Newest first: seq 1, 2, 3
  // becomes 3, 2, 1.
  const eventos = useMemo(() => historico.data.toSorted((a, b) => b.seq - a.seq), [historico.data])
  // Looked up by seq, so each event can show the name the person had at that moment instead of the
  // current one.
  const nomes = nomesNaHora(eventos, signatarios)
  // Depends on the current time as well as on the envelope, so it can change while the page stays
  // open without any new data.
  const situacao = situacaoAtual(envelope, agora)
  const naLixeira = estaNaLixeira(envelope)
  // The trash overrides the situation: an excluded document may still be 'em_curso' but must not
  // offer reminders.
  const emCurso = situacao === 'em_curso' && !naLixeira
  // Kept as a set of ids because it is consulted for the reminder and again for each person in the
  // list.
  const naVez = new Set(quemEstaNaVez(envelope).map(pessoa => pessoa.id))
  // Someone must be both on turn and on a channel the system delivers to. If those on turn all get
  // their links by other means, the button is not shown.
  const daParaLembrar =
    emCurso && signatarios.some(({ id, canalDoLink }) => naVez.has(id) && entregaOSistema(canalDoLink))
  // Before the guards are read, an empty list would look like "no guard". The guard buttons wait
  // for this, so nobody is offered to turn on one that already exists.
  const guardasLidas = !guardas.carregando && !guardas.erro
  // Combines the envelope with the guards collection; until that reading arrives, it rests on
  // whatever guardas.data holds.
  const guardado = guardadoPorProcesso(envelope, guardas.data)

  // Every window opens through here so that an error left by an earlier action does not show up
  // inside it. While a window is open the page hides its own error notice, which returns if the
  // window closes with the error still set.
  function abrir(qual: QualJanela) {
    acoes.esquecerErro()
    setJanela(qual)
  }
  // Keeps the envelope's order and drops ids with no registered label: ['a', 'x'] with only 'a'
  // registered shows one seal.
  const aVista = (envelope.etiquetas ?? []).flatMap(etiqueta => etiquetas.data.find(({ id }) => id === etiqueta) ?? [])

  return (
    <Pagina>
      <TituloDaPagina
        titulo={tituloDo(envelope)}
        subtitulo={
          <span className="flex flex-wrap items-center gap-1.5">
            <ChipDaSituacao situacao={situacao} />
            {arquivadoEm && <Selo>arquivado</Selo>}
            {guardado && <Selo tom="atencao">guardado por processo</Selo>}
            {aVista.map(etiqueta => (
              <SeloDaEtiqueta key={etiqueta.id} pequena etiqueta={etiqueta} />
            ))}
          </span>
        }
        acoes={
          <>
            <Botao variante="fantasma" icone={<ArrowLeft aria-hidden size={16} />} onClick={aoVoltar}>
              Documentos
            </Botao>
            {envia && daParaLembrar && (
              <Botao
                variante="secundario"
                icone={<BellRing aria-hidden size={16} />}
                disabled={!!acoes.ocupado}
                onClick={() => void acoes.lembrar()}
              >
                {acoes.ocupado === 'lembrar' ? 'Lembrando…' : 'Lembrar quem falta'}
              </Botao>
            )}
            {envia && (
              <MenuDoDocumento
                envelope={envelope}
                situacao={situacao}
                guardado={guardado}
                acoes={acoes}
                abrir={abrir}
              />
            )}
            <Botao icone={<FileText aria-hidden size={16} />} onClick={() => setLendo(true)}>
              Ver o documento
            </Botao>
          </>
        }
      />
      {naLixeira && lixeira && (
        <FaixaDaLixeira
          lixeira={lixeira}
          agoraIso={agora}
          guardado={guardado}
          ehAdmin={ehAdmin}
          ocupado={acoes.ocupado === 'restaurar'}
          aoRestaurar={() => void acoes.restaurarDaLixeira()}
        />
      )}
      {acoes.erro && !janela && (
        <Aviso gravidade="impede" papel="alert">
          {acoes.erro}
        </Aviso>
      )}
      {situacao === 'selando' && erroNaSelagem && (
        <Aviso
          gravidade="impede"
          acoes={
            envia && (
              <Botao variante="secundario" disabled={!!acoes.ocupado} onClick={() => void acoes.selarDeNovo()}>
                Tentar de novo
              </Botao>
            )
          }
        >
          {erroNaSelagem}
        </Aviso>
      )}
      <div className="grid items-start gap-4 lg:grid-cols-[minmax(0,1fr)_20rem]">
        <Cartao>
          <CartaoTitulo>Pessoas</CartaoTitulo>
          <ul className="-my-3 divide-y divide-slate-200">
            {signatarios.map(pessoa => {
              // ligada hides the button that turns a guard on; desligam holds what can be turned
              // off and travels to the window. Both may be absent from the screen if the person is
              // not Admin or the guards are unread.
              const { ligada, desligam } = guardasEmNomeDe(pessoa, guardas.data)
              // Returns a handler instead of opening at once: guardar(true) is evaluated during
              // render, and the window opens on the click.
              const guardar = (ligar: boolean) => () => abrir({ qual: 'guardar', ligar, pessoa, desligam })
              return (
                <PessoaDoDocumento
                  key={pessoa.id}
                  pessoa={pessoa}
                  naVez={naVez.has(pessoa.id)}
                  emCurso={emCurso}
                  guardada={guardasDaPessoa(pessoa, guardas.data).length > 0}
                  linkNovo={acoes.linkNovo}
                  ocupado={acoes.ocupado}
                  aoGerarLink={envia ? () => void acoes.gerarLinkNovo(pessoa) : undefined}
                  aoTrocar={envia ? () => abrir({ qual: 'trocar', pessoa }) : undefined}
                  aoGuardar={ehAdmin && guardasLidas && !ligada ? guardar(true) : undefined}
                  aoDesligarGuarda={ehAdmin && guardasLidas && desligam.length ? guardar(false) : undefined}
                />
              )
            })}
          </ul>
        </Cartao>
        <Cartao>
          <FatosDoDocumento envelope={envelope} />
        </Cartao>
      </div>
      <Cartao>
        <CartaoTitulo>Evidências</CartaoTitulo>
        <ListaDeEvidencias
          evidencias={evidenciasDoHistorico(eventos)}
          signatarios={signatarios}
          nomesNaHora={nomes}
          carregando={historico.carregando}
          erro={historico.erro}
        />
      </Cartao>
      {!historico.erro && !historico.carregando && (
        <Cartao>
          <CartaoTitulo>Histórico</CartaoTitulo>
          <ul className="-my-2.5 divide-y divide-slate-100">
            {eventos.map(ev => (
              <LinhaDoHistorico key={ev.seq} ev={ev} signatarios={signatarios} nomeNaHora={nomes.get(ev.seq)} />
            ))}
          </ul>
        </Cartao>
      )}
      {janela && (
        <JanelaAberta
          janela={janela}
          envelope={envelope}
          acoes={acoes}
          agora={agora}
          aoFechar={() => setJanela(null)}
        />
      )}
      {lendo && <VisorDoDocumento arquivos={arquivosDe(envelope)} aoFechar={() => setLendo(false)} />}
    </Pagina>
  )
}

/**
 * Keyed by id in the caller, so this state belongs to a single document.
 */
export function DetalheDoDocumento({ id, aoVoltar }: { id: string; aoVoltar: () => void }) {
  const { data: envelope, carregando, erro, semCopia } = useDoc('assinaturas', id)
  // Data wins over the other flags: if an envelope is at hand it stays on screen even while a
  // reading is running or has failed. The empty notice is reached only with no envelope and no
  // reading in progress, and its wording depends on erro and semCopia.
  if (envelope) return <Documento envelope={envelope} aoVoltar={aoVoltar} />
  return (
    <Pagina>
      {carregando ? (
        <Esqueleto linhas={5} altura="h-16" />
      ) : (
        <Vazio
          titulo={porQueNaoAparece({ erro, semCopia }, 'este documento')}
          acao={
            <Botao variante="secundario" onClick={aoVoltar}>
              Voltar aos documentos
            </Botao>
          }
        />
      )}
    </Pagina>
  )
}
