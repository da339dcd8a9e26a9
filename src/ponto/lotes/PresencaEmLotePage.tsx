/*
 * Puts the four batch tabs on one page and gives them the same registry and the same recorder. The
 * registry is read here once, and the three tabs that work on people wait for it; the list of
 * batches opens without it. Presence can hand its people over to the absences tab, through state
 * kept on this page.
 */
import { useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina } from '@/data/ui/pagina/Pagina'
import { CascoComAbas } from '../CascoComAbas'
import { BotaoFolhaDePontoManual } from '../folhaManual/BotaoFolhaDePontoManual'
import { AbaDosLotes } from './AbaDosLotes'
import { AbaDasFaltas, type GrupoRecebido } from './faltas/AbaDasFaltas'
import { AbaDeImportar } from './importar/AbaDeImportar'
import { AbaDaPresenca } from './presenca/AbaDaPresenca'
import { useCadastroDoPonto } from './useCadastroDoPonto'
import { useGravacaoEmLote } from './useGravacaoEmLote'

const ABAS = { presenca: 'Dar presença', faltas: 'Só faltas', importar: 'Importar', lotes: 'Lotes' }

export function PresencaEmLotePage() {
  // The two errors weigh differently: without the registry the working tabs have nothing to show,
  // while missing contracts only bring a warning and the work goes on.
  const { cadastro, erro, erroDosContratos } = useCadastroDoPonto()
  // Held by the page and not by each tab, so a recording in progress still counts as busy after a
  // change of tab.
  const gravacao = useGravacaoEmLote()
  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  const [recebido, setRecebido] = useState<GrupoRecebido | null>(null)
  // Called without a group, it drops the one received before, so an ordinary change to the
  // absences tab starts unrestricted. The group has to be in place when that tab appears, because
  // AbaDasFaltas takes it only as its initial state. A period starting on 2026-03-16 is handed
  // over as the month 2026-03.
  function abrir(qual: typeof aba, grupo: GrupoRecebido | null = null) {
    setRecebido(grupo)
    setAba(qual)
  }
  return (
    <Pagina>
      <CascoComAbas
        descricao="Para quem ainda marca o ponto no sistema antigo: dar presença ao grupo no período, lançar só as faltas, ou trazer as batidas de lá."
        acoes={<BotaoFolhaDePontoManual />}
      >
        <div>
          <Segmentos rotulo="O que fazer" valor={aba} opcoes={ABAS} aoMudar={abrir} />
        </div>
        {!gravacao.direitos.gravar && (
          <Aviso gravidade="info">
            Você não tem a permissão “Alterar o ponto”: dá para conferir e ver os lotes, mas não gravar nem desfazer.
          </Aviso>
        )}
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            Não consegui ler o cadastro ({erro.message}). Sem ele a conferência sairia errada — recarregue a página.
          </Aviso>
        )}
        {erroDosContratos && (
          <Aviso>
            Não consegui ler os contratos ({erroDosContratos.message}): o horário vem só da lotação e do posto.
          </Aviso>
        )}
        {aba === 'lotes' && <AbaDosLotes gravacao={gravacao} />}
        {aba !== 'lotes' && !cadastro && !erro && <Esqueleto linhas={6} altura="h-14" />}
        {cadastro && aba === 'presenca' && (
          <AbaDaPresenca
            cadastro={cadastro}
            gravacao={gravacao}
            aoLancarFaltas={(ids, { de }) => abrir('faltas', { funcionarioIds: new Set(ids), mes: de.slice(0, 7) })}
            aoVerLotes={() => abrir('lotes')}
          />
        )}
        {cadastro && aba === 'faltas' && <AbaDasFaltas cadastro={cadastro} gravacao={gravacao} recebido={recebido} />}
        {cadastro && aba === 'importar' && <AbaDeImportar cadastro={cadastro} gravacao={gravacao} />}
      </CascoComAbas>
    </Pagina>
  )
}
