/*
 * Offers the actions that fit the state of the month: closing it while it is open, or reopening it
 * and setting the payment day once it is closed. Both sides ask fechamentosVivos for that state
 * and show nothing to someone fechaAFolha does not allow. Changes to a closed month go through
 * mudarFechamento inside pedir, which also supplies the busy flag that disables the buttons. The
 * closing itself is driven by useFecharFolha, which decides when its window is shown.
 */
import { CalendarCheck, Lock, LockOpen } from 'lucide-react'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { competenciaPorExtenso, diaBr } from '@/data/calendario/textos'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { useAcertos } from '../../diferencas/useAcertos'
import { fechaAFolha } from '../../direitos'
import { enderecoDaPreFolha } from '../../enderecoDaPreFolha'
import { type CabecalhoDaFolha, fechamentosDaCompetencia, idDaFolhaFechada } from '../../folhaFechada'
import type { Previa } from '../../previa/tipos'
import { validarDiaDaFolha } from '../diaDoPagamento'
import { empresasNaFolhaDoMes, empresasPorFechar } from '../folhaDoGrupo'
import { mudarFechamento, usePedidoDoFechamento } from '../usePedidoDoFechamento'
import { CampoDoPagamento } from './CampoDoPagamento'
import { JanelaDeFechar } from './JanelaDeFechar'
import { perguntaDeReabrir } from './perguntas'
import { useFecharFolha } from './useFecharFolha'

function JanelaDoPagamento({ fechada, aoFechar }: { fechada: CabecalhoDaFolha; aoFechar: () => void }) {
  const { id, competencia, pagamentoEm } = fechada
  const [dia, setDia] = useState(pagamentoEm ?? '')
  // Checked again on each render. Empty text gives neither a day nor an error, so the button stays
  // disabled without a message. Passing fechada allows a day beyond the usual two months when what
  // is being paid is a later difference.
  const { iso, erro } = validarDiaDaFolha(dia, competencia, fechada, hoje())
  const { pedir, ocupado } = usePedidoDoFechamento()
  const gravar = () =>
    pedir('gravar o dia do pagamento', async () => {
      // The text goes as typed, not as iso. The window closes after the change succeeds, so a
      // failure leaves it open with the day still filled in.
      await mudarFechamento({ id, acao: 'pagamento', dia })
      aoFechar()
      return `Dia do pagamento gravado: ${diaBr(dia)}. Se o pagamento (S-1210) já tinha ido ao eSocial, a Central oferece a correção.`
    })

  return (
    <Janela
      open
      aoFechar={aoFechar}
      title={`Pagamento da folha de ${competenciaPorExtenso(competencia)}`}
      principal={{
        rotulo: 'Gravar o dia',
        fazendo: 'Gravando…',
        gravando: ocupado,
        disabled: !iso,
        aoClicar: gravar,
      }}
    >
      <CampoDoPagamento dia={dia} erro={erro} aoMudar={setDia} />
    </Janela>
  )
}

function MesFechado({ fechada }: { fechada: CabecalhoDaFolha }) {
  const [noPagamento, setNoPagamento] = useState(false)
  const { pedir, ocupado } = usePedidoDoFechamento()
  async function reabrir() {
    const motivo = await pedirTexto(perguntaDeReabrir(fechada.competencia))
    // Null ends it here, with nothing sent. An empty text is not null and would go on.
    if (motivo === null) return
    await pedir('reabrir a competência', async () => {
      await mudarFechamento({ id: fechada.id, acao: 'reabrir', motivo })
      return 'Competência reaberta — o motivo ficou gravado.'
    })
  }
  return (
    <>
      <Botao
        variante="secundario"
        icone={<CalendarCheck aria-hidden size={16} />}
        disabled={ocupado}
        onClick={() => setNoPagamento(true)}
      >
        {fechada.pagamentoEm ? `Pagamento em ${diaBr(fechada.pagamentoEm)}` : 'Informar o dia do pagamento'}
      </Botao>
      <Botao variante="secundario" icone={<LockOpen aria-hidden size={16} />} disabled={ocupado} onClick={reabrir}>
        Reabrir a competência
      </Botao>
      {noPagamento && <JanelaDoPagamento fechada={fechada} aoFechar={() => setNoPagamento(false)} />}
    </>
  )
}

/**
 * The companies with people in the month are worked out first, because fechamentosDaCompetencia
 * needs them besides the selected company.
 */
function fechamentosVivos({ contexto: { fechadas, competencia, empresaId, empresas } }: Previa): CabecalhoDaFolha[] {
  const empresasComGente = empresasNaFolhaDoMes(empresas, fechadas, competencia).map(({ id }) => id)
  return fechamentosDaCompetencia({ fechadas, competencia, empresaSelecionada: empresaId, empresasComGente })
}

export function AcoesDoMesFechado({ previa }: { previa: Previa }) {
  const { ator } = useAuth()
  const vivos = fechamentosVivos(previa)
  if (!ator || !fechaAFolha(ator) || !vivos.length) return null
  // Each action carries the id of a single closing, so with two or more the person has to choose a
  // company first.
  return vivos.length === 1 ? (
    <MesFechado fechada={vivos[0]!} />
  ) : (
    <p className="text-sm text-slate-600">Escolha a empresa no topo para reabrir ou informar o pagamento.</p>
  )
}

/**
 * Takes the first company still to be closed among those this person can see, or undefined when
 * there is none. An unclosed company outside that set is passed over, so no link leads to it.
 */
function useProximaPorFechar({ contexto: { empresas, fechadas, competencia } }: Previa) {
  const { empresasVisiveis } = useEmpresa()
  const visiveis = new Set(empresasVisiveis.map(({ id }) => id))
  return empresasPorFechar(empresas, fechadas, competencia).find(({ id }) => visiveis.has(id))
}

export function FecharACompetencia({ previa }: { previa: Previa }) {
  const { ator } = useAuth()
  const { comecar, confirmar, desistir, naJanela, ocupado, podeRefazer } = useFecharFolha(previa)
  const aSeguir = useProximaPorFechar(previa)
  const { competencia, contexto } = previa
  const doMes = idDaFolhaFechada(competencia, contexto.empresaId)
  // True when the closing of this same month and company exists but carries a reabertaEm.
  const reaberta = contexto.fechadasDoMes.some(({ id, reabertaEm }) => id === doMes && reabertaEm)
  // Hooks must run on each render, so the condition goes into the argument: the list stays empty
  // until the window is open on a reopened month. For the same reason the permission check comes
  // after it.
  const acertados = useAcertos(naJanela && reaberta ? [competencia] : [])
  if (!ator || !fechaAFolha(ator)) return null
  const fechada = fechamentosVivos(previa).length > 0
  // The window depends on naJanela and not on fechada. If another tab closes the month meanwhile,
  // the button disappears but an open window stays, and its request can still be answered with a
  // refusal.
  return (
    <>
      {fechada && aSeguir && (
        <LinkDeRota to={enderecoDaPreFolha(previa.competencia, aSeguir.id)}>Falta fechar {aSeguir.nome}</LinkDeRota>
      )}
      {!fechada && (
        <Botao icone={<Lock aria-hidden size={16} />} disabled={ocupado} onClick={comecar}>
          {ocupado ? 'Fechando…' : 'Fechar a competência'}
        </Botao>
      )}
      {naJanela && (
        <JanelaDeFechar
          previa={previa}
          podeRefazer={podeRefazer}
          acertados={acertados}
          aoConfirmar={confirmar}
          aoFechar={desistir}
        />
      )}
    </>
  )
}
