/*
 * Chooses what the connection tab shows: an error first, then a skeleton while loading, then the
 * full panel or just the list of people in charge, depending on pode. Inside the panel, estado
 * steers the layout. Without it there is no computer card, reserve number or pace form; until the
 * connector is connected, the installation guide sits near the top, and afterwards it moves to the
 * bottom. The hooks that read the connector and the permissions run in the caller, and their
 * results come in as props.
 */
import { useState } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { EstadoDoConector, ResponsaveisDaConexao } from '../tipos'
import { NumeroReserva, RitmoDaFila } from './AjustesDoNumero'
import { AvisoConexaoNaoOficial } from './AvisoConexaoNaoOficial'
import { desconectarNumero, desparearComputador } from './acoesDoPainel'
import { FilaDeSaida } from './FilaDeSaida'
import { HistoricoDaConexao } from './HistoricoDaConexao'
import { CodigoDePareamento, QrDoNumero } from './LigacaoDoNumero'
import { PassosDoConector } from './PassosDoConector'
import { AvisoDeResponsaveis, QuemPodeMexer } from './Responsaveis'
import { SeloDoConector } from './SeloDoConector'
import type { SituacaoDoConector } from './useEstadoDoConector'
import type { useGestaoDaConexao } from './useGestaoDaConexao'

/** O passo da instalação em que se está. */
const passoDaInstalacao = (estado: EstadoDoConector | null): number =>
  !estado ? 1 : estado.estado === 'conectado' ? 5 : 4

/**
 * Requires a non-null estado in its type, so the card can read it without checks; PainelDaConexao
 * makes that true by rendering the card only when estado exists.
 */
function Computador({ conector }: { conector: SituacaoDoConector & { estado: EstadoDoConector } }) {
  const { estado } = conector
  // Both buttons share this one gravando, so disconnecting the number and unpairing the computer
  // cannot be started on top of each other.
  const { gravar, gravando } = useGravacao()
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao
        acoes={
          <>
            {estado.numeroFinal && (
              <Botao
                variante="secundario"
                disabled={gravando}
                onClick={() => gravar(() => desconectarNumero(estado), 'desconectar o número')}
              >
                Desconectar o número
              </Botao>
            )}
            <Botao
              variante="secundario"
              disabled={gravando}
              onClick={() => gravar(() => desparearComputador(estado), 'desparear o computador')}
            >
              Desparear
            </Botao>
          </>
        }
      >
        Computador do escritório
      </CabecalhoDoCartao>
      <p className="flex flex-wrap items-center gap-x-3 gap-y-1 text-sm text-slate-700">
        <SeloDoConector s={conector} />
        {estado.computador || 'Computador'} · pareado em {dataHoraBr(estado.pareadoEm)}
      </p>
    </SecaoDaPagina>
  )
}

function Instalacao({ estado }: { estado: EstadoDoConector | null }) {
  // Only three values come out of passoDaInstalacao: 1 with no estado, 4 when there is one that is
  // not 'conectado', and 5 once it is. Steps 2 and 3 are therefore never the current step here.
  const passo = passoDaInstalacao(estado)
  // Local to this mounted copy. The guide changes place in the panel when the connection
  // completes, which mounts it anew and folds the finished steps again. The button is hidden at
  // step 1, where no earlier step exists.
  const [mostrarFeitos, setMostrarFeitos] = useState(false)
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao
        acoes={
          passo > 1 && (
            <Botao variante="fantasma" onClick={() => setMostrarFeitos(!mostrarFeitos)}>
              {mostrarFeitos ? 'Recolher os passos feitos' : 'Ver os passos feitos'}
            </Botao>
          )
        }
      >
        Instalação
      </CabecalhoDoCartao>
      <PassosDoConector
        passo={passo}
        mostrarFeitos={mostrarFeitos}
        pareamento={<CodigoDePareamento />}
        conexao={<QrDoNumero />}
      />
    </SecaoDaPagina>
  )
}

interface PropsDoPainel {
  conector: SituacaoDoConector
  lista: ResponsaveisDaConexao | null
}

function PainelDaConexao({ conector, lista }: PropsDoPainel) {
  const { estado } = conector
  // Turns false again if the connector leaves 'conectado', which brings the warning and the guide
  // back to the top.
  const instalado = passoDaInstalacao(estado) === 5
  // Spreading conector with the narrowed estado is what satisfies the type of Computador. The key
  // on RitmoDaFila is the pace itself as text: when the stored pace changes, the form is mounted
  // again and starts from the new values, at the cost of anything typed and not yet saved.
  return (
    <>
      {estado && <Computador conector={{ ...conector, estado }} />}
      {!instalado && (
        <>
          <AvisoConexaoNaoOficial />
          <Instalacao estado={estado} />
        </>
      )}
      <FilaDeSaida />
      {estado && (
        <>
          <NumeroReserva estado={estado} />
          <RitmoDaFila key={JSON.stringify(estado.ritmo)} ritmo={estado.ritmo} />
        </>
      )}
      <QuemPodeMexer lista={lista} />
      <HistoricoDaConexao />
      {instalado && <Instalacao estado={estado} />}
    </>
  )
}

interface Props {
  conector: SituacaoDoConector
  /**
   * Taken from the hook's return type, so a change in what the hook returns shows up here as a
   * type error.
   */
  gestao: ReturnType<typeof useGestaoDaConexao>
}

export function AbaDaConexao({ conector, gestao: { pode, carregando, erro, lista } }: Props) {
  // A failure in reading the permissions takes precedence over one in reading the connector, and
  // either one replaces the whole tab, even if the other reading succeeded.
  const falha = erro ?? conector.erro
  if (falha) return <ErroComTentar mensagem={mensagemDeErro(falha, 'ler a conexão')} />
  if (carregando || conector.carregando) return <Esqueleto linhas={4} altura="h-16" />
  // pode is only consulted after both readings have finished, so the notice for people without
  // permission does not flash while the answer is still on its way.
  return pode ? <PainelDaConexao conector={conector} lista={lista} /> : <AvisoDeResponsaveis lista={lista} />
}
