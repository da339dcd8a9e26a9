/*
 * Runs the whole audit screen: choosing a place, reading labels, closing and printing.
 * PainelAuditoria reads the assets, passes them to useAuditoria and hands the resulting
 * conferencia object down to the smaller components, which call its actions instead of keeping
 * session state of their own. While a session exists, only that session is shown; otherwise the
 * place picker and the list of past audits appear. Counts and lists are derived from the session
 * by the functions in auditoria.ts.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { type ReactNode, useMemo, useState } from 'react'
import { useNavigate } from 'react-router'
import { postosAtivos } from '@/cadastro/organizacao/situacaoDoPosto'
import { diaNoFuso } from '@/data/calendario/fuso'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { atorPode, cadastraNaTela } from '@/sessao/permissoes/ator'
import { semPermissaoDeEstoque } from '@/sessao/permissoes/decidir'
import { useCabecalhoDoAlmox } from '../dados/useCabecalhoDoAlmox'
import { useLugaresDoAlmox } from '../dados/useLugaresDoAlmox'
import { useMarcaDoPosto } from '../dados/useMarcaDoPosto'
import type { Ativo, AuditoriaDePosto } from '../tipos'
import {
  descreverInesperado,
  ehOAlmoxarifado,
  inesperadosDaAuditoria,
  type LugarDaAuditoria,
  lugarAlmoxarifado,
  resultadoDaAuditoria,
  textoDoResultadoDaAuditoria,
} from './auditoria'
import { ConferenciaRapida } from './ConferenciaRapida'
import { ConferenciasFeitas } from './ConferenciasFeitas'
import { LeitorNaTela } from './ler/LeitorNaTela'
import { abrirPapelDaAuditoria } from './papelDaAuditoria'
import { AvisoSemPosto, ListaDaAuditoria, ResumoDoLugar, TextoMiudo } from './pecas'
import { useAuditoria } from './useAuditoria'

/**
 * Taken from the hook's return type, so a change in what useAuditoria returns is checked in each
 * component that receives it.
 */
type Conferencia = ReturnType<typeof useAuditoria>

const Parte = ({ titulo, children }: { titulo: string; children: ReactNode }) => (
  <Cartao>
    <CartaoTitulo>{titulo}</CartaoTitulo>
    {children}
  </Cartao>
)

/**
 * Asks what to do with an item that was read here but is registered elsewhere. It needs both
 * deFora and an open session, since the question names the session's post as the new holder.
 */
function OfertaDeTransferir({ conferencia }: { conferencia: Conferencia }) {
  const { ator } = useAuth()
  const { deFora, auditoria, ocupado } = conferencia
  if (!deFora || !auditoria) return null
  const { ativo, onde } = deFora
  // Without this permission the transfer button goes away and the text explains what is lacking,
  // but the item can still be left where it was.
  const podeMover = !!ator && atorPode(ator, 'patrimonioMover')
  // Both buttons are disabled while conferencia is busy, so a second choice cannot start on top of
  // the first.
  return (
    <Aviso
      papel="alert"
      acoes={
        <>
          {podeMover && (
            <Botao disabled={ocupado} onClick={conferencia.transferir}>
              Transferir para cá
            </Botao>
          )}
          <Botao variante="secundario" disabled={ocupado} onClick={conferencia.ficarOndeEstava}>
            Deixar como está
          </Botao>
        </>
      }
    >
      {ativo.patrimonio} ({ativo.categoria}) está registrado em {onde}.{' '}
      {podeMover
        ? `Ele passa a responder por ${auditoria.postoNome}?`
        : `Para o transferir: ${semPermissaoDeEstoque('patrimonioMover')}`}
    </Aviso>
  )
}

/**
 * Rendered only while the session is open, so it disappears once fechadaEm is set. The note lives
 * in local state until the button passes it to conferencia.fechar, and leaving the screen before
 * that loses it.
 */
function Fechamento({ conferencia }: { conferencia: Conferencia }) {
  const [observacao, setObservacao] = useState('')
  return (
    <Parte titulo="Fechar a conferência">
      <div className="flex flex-col gap-3">
        <CampoForm label="Observação">
          <CaixaDeTexto maxLength={1000} value={observacao} aoMudar={setObservacao} />
        </CampoForm>
        <Botao
          className="self-start max-sm:min-h-11"
          disabled={conferencia.ocupado}
          onClick={() => conferencia.fechar(observacao)}
        >
          Fechar a conferência
        </Botao>
      </div>
    </Parte>
  )
}

interface PropsDaAberta {
  auditoria: AuditoriaDePosto
  conferencia: Conferencia
  aoImprimir: (auditoria: AuditoriaDePosto) => void
}

/**
 * Serves both an open session and a closed one, told apart by fechadaEm. An open one has the label
 * reader and the closing form; a closed one keeps the lists and the print button, with wording
 * that treats unread items as not found.
 */
function AuditoriaAberta({ auditoria, conferencia, aoImprimir }: PropsDaAberta) {
  const { recado } = conferencia
  // Recomputed only when the session object changes. This relies on sessions being replaced and
  // not mutated, as anotarLeitura does: pushing a reading into the existing array would leave the
  // counts stale.
  const resultado = useMemo(() => resultadoDaAuditoria(auditoria), [auditoria])
  const { naoLidos, conferidos, comExplicacao } = resultado
  // Joins items from other places, written-off items and unknown labels, so the count in that
  // section's title covers all three.
  const inesperados = inesperadosDaAuditoria(resultado)
  const fechada = !!auditoria.fechadaEm
  return (
    <>
      <Cartao className="flex flex-col gap-3">
        <CartaoTitulo
          acoes={
            <>
              <Botao variante="secundario" onClick={() => aoImprimir(auditoria)}>
                Imprimir
              </Botao>
              <Botao variante="secundario" onClick={conferencia.sair}>
                {fechada ? 'Conferir outro lugar' : 'Continuar depois'}
              </Botao>
            </>
          }
        >
          {auditoria.postoNome}
        </CartaoTitulo>
        <p role="status" className="text-sm text-slate-700">
          {textoDoResultadoDaAuditoria(resultado, !fechada)}
        </p>
        {!fechada && <LeitorNaTela aoLer={conferencia.ler} />}
        {recado && (
          <Aviso gravidade={recado.tom} papel={recado.tom === 'certo' ? 'status' : 'alert'}>
            {recado.texto}
          </Aviso>
        )}
        <OfertaDeTransferir conferencia={conferencia} />
      </Cartao>
      <Parte titulo={`${fechada ? 'Não encontrados' : 'Por conferir'} (${naoLidos.length})`}>
        <ListaDaAuditoria itens={naoLidos} vazio="Tudo o que se esperava aqui já foi lido." />
      </Parte>
      {inesperados.length > 0 && (
        <Parte titulo={`Inesperados (${inesperados.length})`}>
          <ul className="divide-y divide-slate-100">
            {inesperados.map(leitura => {
              // The React key is the asset id when there is one. Unknown labels have a null
              // ativoId, so their key combines the code with the time of reading.
              const { titulo, detalhe } = descreverInesperado(leitura)
              return (
                <li key={leitura.ativoId ?? `${leitura.codigo}${leitura.quando}`} className="py-2 text-sm">
                  <span className="font-medium text-slate-900">{titulo}</span>{' '}
                  <span className="text-slate-600">{detalhe}</span>
                </li>
              )
            })}
          </ul>
        </Parte>
      )}
      {conferidos.length > 0 && (
        <Parte titulo={`Conferidos (${conferidos.length})`}>
          <ListaDaAuditoria marcado itens={conferidos} vazio="" />
        </Parte>
      )}
      {comExplicacao.length > 0 && (
        <Parte titulo={`Com ausência explicada (${comExplicacao.length})`}>
          <ListaDaAuditoria explicacao itens={comExplicacao} vazio="" />
        </Parte>
      )}
      {!fechada && <Fechamento conferencia={conferencia} />}
    </>
  )
}

interface PropsDaEscolha {
  ativos: readonly Ativo[]
  conferencia: Conferencia
}

/**
 * Lets the user pick a place, see its summary and start an audit. For a post, but not for the
 * almoxarifado, it also offers the quick check, keyed by place id so that changing post remounts
 * it and drops the message about the previous one.
 */
function EscolhaDoLugar({ ativos, conferencia }: PropsDaEscolha) {
  const { ator } = useAuth()
  // Used only by the notice for an empty list of posts; an actor who may not register posts gets
  // false there instead of a handler.
  const irPara = useNavigate()
  const { postos, carregando, erro } = useLugaresDoAlmox()
  const [{ posto }, setFiltros] = useFiltrosDaTela({ posto: '' })
  // The almoxarifado always comes first, so it can be chosen even when there are no posts or they
  // failed to load. A missing clienteId becomes null to fit LugarDaAuditoria.
  const lugares = useMemo(
    (): LugarDaAuditoria[] => [
      lugarAlmoxarifado,
      ...postosAtivos(postos, posto).map(({ id, nome, clienteId }) => ({ id, nome, clienteId: clienteId ?? null })),
    ],
    [postos, posto],
  )
  // Undefined when nothing is chosen or the chosen id is not in the list, for instance while the
  // posts are still loading. The hint text then takes the place of the summary and the buttons.
  const lugar = lugares.find(({ id }) => id === posto)
  const { recado } = conferencia
  return (
    <Cartao className="flex flex-col gap-4">
      <div data-sem-aviso className="sm:max-w-md">
        <CampoForm label="Onde você está">
          <Selecao
            vazio="Escolha o posto"
            value={posto}
            opcoes={lugares}
            aoEscolher={escolhido => setFiltros({ posto: escolhido })}
          />
        </CampoForm>
      </div>
      {erro && <ErroComTentar mensagem={`Não consegui ler os postos: ${erro}`} />}
      {!carregando && !erro && !postos.length && (
        <AvisoSemPosto aoIr={!!ator && cadastraNaTela(ator, 'postos') && (() => irPara('/app/postos'))} />
      )}
      {lugar ? (
        <>
          <ResumoDoLugar ativos={ativos} lugar={lugar} />
          <Botao
            className="self-start max-sm:min-h-12 max-sm:w-full"
            disabled={conferencia.ocupado}
            onClick={() => conferencia.abrir(lugar)}
          >
            Começar a conferência
          </Botao>
          {!ehOAlmoxarifado(lugar.id) && <ConferenciaRapida key={lugar.id} ativos={ativos} postoId={lugar.id} />}
        </>
      ) : (
        <TextoMiudo texto="A conferência compara as etiquetas que você lê com os bens que deviam estar ali." />
      )}
      {recado && (
        <Aviso gravidade={recado.tom} papel="alert">
          {recado.texto}
        </Aviso>
      )}
    </Cartao>
  )
}

/** A conferência dos bens de um posto, ou do almoxarifado, pelas etiquetas deles. */
export function PainelAuditoria() {
  const { gravar } = useGravacao()
  const daCasa = useCabecalhoDoAlmox()
  const { marcaDoPosto, leitura: daMarca } = useMarcaDoPosto()
  const lidos = useCollection('ativos')
  // The hook runs even while the assets are loading, because hooks cannot sit behind the early
  // returns below.
  const conferencia = useAuditoria(lidos.data)
  const { auditoria } = conferencia

  // Printing depends on the brand reading, so the work goes through useDepoisDeLer together with
  // that reading. The result is computed from the session being printed, which may be the open one
  // or any from the list.
  const abrirPapel = useDepoisDeLer(daMarca, (sessao: AuditoriaDePosto) => {
    // For a post, the brand is looked up for the day the audit was opened and not for today, so a
    // later reprint asks for the same date.
    const { postoId, clienteId, abertaEm } = sessao
    // O almoxarifado é de todas as empresas.
    const marca = ehOAlmoxarifado(postoId) ? daCasa : marcaDoPosto({ postoId, clienteId, data: diaNoFuso(abertaEm) })
    recusarSe(abrirPapelDaAuditoria({ sessao, resultado: resultadoDaAuditoria(sessao), marca }))
    return null
  })
  // One handler serves both the open session and the list of past audits; void discards the
  // promise because no caller waits for it.
  const imprimir = (sessao: AuditoriaDePosto) => void gravar(() => abrirPapel(sessao), 'imprimir a auditoria')

  const { carregando, erro } = estadoDasLeituras(lidos)
  // An error is tested before loading, and both before the session, so no audit is shown or
  // started from assets that could not be read.
  if (erro) return <ErroComTentar mensagem={`Não consegui ler os bens: ${erro}`} />
  if (carregando) return <Esqueleto linhas={6} altura="h-12" />
  if (auditoria) return <AuditoriaAberta auditoria={auditoria} conferencia={conferencia} aoImprimir={imprimir} />
  return (
    <>
      <EscolhaDoLugar ativos={lidos.data} conferencia={conferencia} />
      <ConferenciasFeitas aoImprimir={imprimir} aoContinuar={conferencia.continuar} />
    </>
  )
}
