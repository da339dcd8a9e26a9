/*
 * Shows how much data each client uses in a chosen month and what it would cost, with buttons to
 * recompute the figures and to test the monitoring source. The outer component turns away users
 * who only provide support; the inner one holds the month filter, loads the data and hands it to
 * the usage, bill, real total and advice sections. Both server requests go through pedir, which
 * reloads the data when it ends.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { ComoReduzir } from './ComoReduzir'
import { ContaDosClientes } from './ContaDosClientes'
import { JanelaDosAjustes } from './JanelaDosAjustes'
import { TotalReal } from './TotalReal'
import { textosDoTotalReal } from './textosDoUso'
import { UsoDosClientes } from './UsoDosClientes'
import { useFluxoDeDados } from './useFluxoDeDados'

/**
 * Five minutes, passed as the time limit for the server call.
 */
const PRAZO_DA_SOMA_MS = 5 * 60_000
const usoDadosAgora = noServidor<typeof import('./servidor/usoDadosAgora.funcao')>('usoDadosAgora', {
  prazoMs: PRAZO_DA_SOMA_MS,
})

/** Quanto cada cliente usa, e o que isso custa. */
export function FluxoDeDadosPage() {
  const { ator } = useAuth()
  // The check sits outside FluxoDeDados so that, for these users, its hooks never run and no usage
  // data is requested from here.
  if (!ator?.soAtende) return <FluxoDeDados />
  return (
    <Pagina>
      <TituloDaPagina titulo="Fluxo de dados" />
      <Aviso gravidade="info">Só a equipe que cuida de todos os clientes abre esta tela.</Aviso>
    </Pagina>
  )
}

function FluxoDeDados() {
  const notify = useToast()
  const mesDeHoje = hoje().slice(0, 7)
  const [filtros, filtrar] = useFiltrosDaTela({ mes: mesDeHoje })
  // The filter may hold text that is not a month; the current month then takes its place, so the
  // reading below gets a valid one.
  const mes: Mes = ehMes(filtros.mes) ? filtros.mes : mesDeHoje
  const { orgs, config, dados, erro, carregando, recarregar } = useFluxoDeDados(mes)
  // One state serves both requests: while either runs, the update button is disabled and TotalReal
  // receives ocupado, and the value tells which of the two labels to change.
  const [emCurso, setEmCurso] = useState<'atualizar' | 'testar' | null>(null)
  const [ajustando, setAjustando] = useState(false)

  async function pedir(qual: 'atualizar' | 'testar') {
    setEmCurso(qual)
    try {
      // Both requests call the same function, and only the test asks for the monitoring check. An
      // update reports success once the call returns; a test also depends on retrato.situacao, so
      // a completed call can still end in an error message.
      const { retrato } = await usoDadosAgora({ testarMonitoramento: qual === 'testar' })
      if (qual === 'atualizar') notify('Fluxo de dados atualizado.')
      else if (retrato.situacao === 'ok') notify(textosDoTotalReal.respondeu)
      else notify(textosDoTotalReal.naoLiberou(retrato.erro?.mensagem ?? ''), 'error')
    } catch (falha) {
      notify(`Não consegui atualizar: ${motivoDoErro(falha)}`, 'error')
    } finally {
      setEmCurso(null)
      // Runs after a failure as well, so the page rereads the figures whatever the outcome.
      recarregar()
    }
  }

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Fluxo de dados"
        subtitulo="O que cada cliente lê, grava e baixa, e o que isso custaria numa nuvem paga pelo uso."
        acoes={
          <>
            <CampoMes setas valor={mes} ate={mesDeHoje} aoMudar={novo => filtrar({ mes: novo })} />
            <Botao variante="secundario" disabled={!!emCurso} onClick={() => pedir('atualizar')}>
              {emCurso === 'atualizar' ? 'Atualizando…' : 'Atualizar'}
            </Botao>
            <Botao variante="secundario" onClick={() => setAjustando(true)}>
              Ajustes
            </Botao>
          </>
        }
      />
      {erro && <ErroComTentar mensagem={erro} aoTentar={recarregar} />}
      {carregando && <Esqueleto linhas={8} altura="h-12" />}
      {dados && (
        <>
          <UsoDosClientes mes={mes} dados={dados} orgs={orgs} config={config} />
          <ContaDosClientes mes={mes} dados={dados} config={config} />
          <TotalReal
            dados={dados}
            config={config}
            testando={emCurso === 'testar'}
            ocupado={!!emCurso}
            aoTestar={() => pedir('testar')}
          />
          <ComoReduzir porOrg={dados.porOrg} />
        </>
      )}
      {ajustando && <JanelaDosAjustes config={config} aoFechar={() => setAjustando(false)} />}
    </Pagina>
  )
}
