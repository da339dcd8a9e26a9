/*
 * Shows how the rounds of one chosen day went and lets the coordination justify what was missed.
 * The day drives everything: it selects the rounds within the user's reach, the executions and the
 * justifications, which are joined into a single loading and error state before the map is drawn.
 * Picking a lap in MapaFundo stores it in porJustificar, and that opens the justification dialog.
 */
import { onde } from '@nuvem/cliente/banco'
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { ehDiaIso, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { aindaResponde } from '../baseamento/janelas'
import { ehPontoBase, lugarDaVolta, periodoDasNoites } from '../programar/rondaProgramacao'
import { useRondasComAsDeAntes } from '../programar/useRondasComAsDeAntes'
import { JustificarVolta } from './JustificarVolta'
import { BotaoDasAlteracoes } from './noite/BotaoDasAlteracoes'
import { MapaFundo, type VoltaParaJustificar } from './noite/MapaFundo'
import { useExecucoesDasNoites } from './useExecucoesDoPeriodo'

/** O que cada ronda cumpriu num dia, e o motivo do que não cumpriu. */
export function NoiteDasRondas() {
  const agora = useAgora()
  const [{ dia: escolhido }, mudar] = useFiltrosDaTela({ dia: hoje() })
  // The date field keeps showing the raw choice, while queries and arithmetic use this value,
  // which falls back to today when the choice is not an ISO day. ISO days also sort as text, which
  // is what lets the next-day button compare dia with hoje().
  const dia = ehDiaIso(escolhido) ? escolhido : hoje()
  const { ator } = useAuth()
  const lidas = useRondasComAsDeAntes()
  // A que passou a outro cliente, ou veio dele, é de cada um só nas noites em que a teve.
  const doDia = lidas.data.filter(
    uma => !!ator && estaAoAlcance('rondas', ator, { id: uma.id, dados: { ...lugarDaVolta(uma, dia) } }),
  )
  // Keeps the loading and error fields of the original reading, which juntarLeituras needs below,
  // and swaps in the filtered list.
  const rondas = { ...lidas, data: doDia }
  // A janela que começa neste dia acaba no seguinte.
  const bases = rondas.data.filter(ehPontoBase).map(({ id }) => id)
  // The later ate overrides the one spread from periodoDasNoites: for 2026-03-09 the reading goes
  // up to 2026-03-10, so a base-point window that crosses midnight is included whole.
  const execucoes = useExecucoesDasNoites({ ...periodoDasNoites(dia), ate: somarDias(dia, 1) }, bases)
  // Reads from the day before up to the chosen day, both included: 2026-03-08 and 2026-03-09 when
  // dia is 2026-03-09.
  const justificativas = useCollection(
    'rondas_justificativas',
    onde('data', '>=', somarDias(dia, -1)),
    onde('data', '<=', dia),
  )
  const [porJustificar, setPorJustificar] = useState<VoltaParaJustificar | null>(null)
  const { carregando, erro } = juntarLeituras(rondas, execucoes, justificativas)
  // Searched in the day's rounds before the aindaResponde filter used for the map. If the round is
  // not in that list, the dialog does not open.
  const ronda = porJustificar && rondas.data.find(({ id }) => id === porJustificar.rondaId)

  return (
    <>
      <div data-sem-aviso className="flex items-center gap-1">
        <BotaoIcone title="Dia anterior" onClick={() => mudar({ dia: somarDias(dia, -1) })}>
          <ChevronLeft aria-hidden size={18} />
        </BotaoIcone>
        <div className="w-40">
          <CampoData aria-label="Dia" value={escolhido} aoMudar={novo => mudar({ dia: novo })} />
        </div>
        <BotaoIcone title="Dia seguinte" disabled={dia >= hoje()} onClick={() => mudar({ dia: somarDias(dia, 1) })}>
          <ChevronRight aria-hidden size={18} />
        </BotaoIcone>
      </div>
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as rondas do dia')} />}
      {carregando ? (
        <Esqueleto linhas={4} altura="h-28" />
      ) : (
        !erro && (
          <MapaFundo
            rondas={rondas.data.filter(cada => aindaResponde(cada))}
            execucoes={execucoes.data}
            justificativas={justificativas.data}
            data={dia}
            agora={agora}
            aoJustificar={setPorJustificar}
            acoesDa={({ ronda: daNoite }) => (
              <BotaoDasAlteracoes ronda={daNoite} data={dia} execucoes={execucoes.data} />
            )}
          />
        )
      )}
      {porJustificar && ronda && (
        <JustificarVolta volta={porJustificar} ronda={ronda} aoFechar={() => setPorJustificar(null)} />
      )}
    </>
  )
}
