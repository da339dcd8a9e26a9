/*
 * Shows up to which month invoicing is closed and the history of who started, interrupted, closed
 * or reopened each one. Every month's document carries its own trail, so TrilhaDosMeses joins them
 * in a single list with the latest act on top. Reabertura is offered for the month in fechadoAte,
 * and its window collects the reason that registrarAcaoDoMes receives with the act.
 */
import { useState } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { dataHoraBrAs, mesBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { JanelaDeMotivo } from '@/data/ui/janelas/JanelaDeMotivo'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import type { AcaoDoMes, FechamentoDoFaturamentoNoMes } from './controle'
import { MINIMO_MOTIVO_DA_REABERTURA, motivoParaReabrir } from './fecharOMes'
import { registrarAcaoDoMes } from './registrarAcaoDoMes'

/**
 * The Record type demands an entry for every act, so a new one doesn't compile until it has a
 * label and a tone. The list reads the pair by position: 0 is the label, 1 the tone.
 */
const ATOS: Record<AcaoDoMes, [rotulo: string, tom: Tom]> = {
  iniciar: ['Em conferência', 'aCaminho'],
  desistir: ['Conferência interrompida', 'neutro'],
  fechar: ['Fechado', 'ok'],
  reabrir: ['Reaberto', 'atencao'],
}

function Reabertura({ mes }: { mes: Mes }) {
  const [aberta, setAberta] = useState(false)

  // Returns the success phrase for the window. Errors aren't caught here: they go up to
  // JanelaDeMotivo, which is given mensagemDeErroDaFatura to word them.
  async function reabrir(motivo: string) {
    await registrarAcaoDoMes({ acao: 'reabrir', mes, motivo })
    return `Faturamento de ${mesBr(mes)} reaberto.`
  }

  return (
    <>
      <Botao variante="secundario" onClick={() => setAberta(true)}>
        Reabrir {mesBr(mes)}
      </Botao>
      <JanelaDeMotivo
        aberto={aberta}
        titulo={`Reabrir o faturamento de ${mesBr(mes)}?`}
        resumo={<p>As faturas desse mês voltam a poder mudar. Para só corrigir um valor, basta uma nota de crédito.</p>}
        rotulo="Motivo da reabertura"
        dica={`Pelo menos ${MINIMO_MOTIVO_DA_REABERTURA} letras. Fica na trilha do mês.`}
        botao="Reabrir o mês"
        conferir={motivo => motivoParaReabrir(motivo, true)}
        oQueSeFazia="a reabertura do mês"
        fraseDoErro={mensagemDeErroDaFatura}
        aoFechar={() => setAberta(false)}
        aoConfirmar={reabrir}
      />
    </>
  )
}

/**
 * An empty fechadoAte means that no month is closed. It changes the title and removes the
 * reopening button, even for someone who may reopen.
 */
export function TrilhaDosMeses({ fechadoAte, podeReabrir }: { fechadoAte: Mes; podeReabrir: boolean }) {
  const {
    data: meses,
    carregando,
    erro,
  } = useCollection<{ id: Mes; faturamento?: FechamentoDoFaturamentoNoMes }>('financeiro_fechamentos')
  // A month without faturamento or without a trail adds nothing. Each act takes its document's id
  // as mes, since once in the joined list nothing else would say which month it belongs to. The
  // order compares em as text, so it is by time only while em is written in a form that sorts that
  // way, as ISO does. flatMap makes a new array, so sorting in place leaves the data from
  // useCollection as it was.
  const atos = meses
    .flatMap(({ id, faturamento }) => (faturamento?.trilha ?? []).map(ato => ({ ...ato, mes: id })))
    .sort((a, b) => b.em.localeCompare(a.em))
  // The empty message waits for the reading to end without error; before that, it would say there
  // is no history when it just hasn't arrived. The key of each row joins month and instant, so two
  // acts of the same month need different values in em.
  return (
    <Cartao>
      <CabecalhoDoCartao
        apoio={fechadoAte && 'Só o Admin reabre, com motivo, e sempre o último mês fechado.'}
        acoes={podeReabrir && fechadoAte && <Reabertura mes={fechadoAte} />}
      >
        {fechadoAte ? `Fechado até ${mesBr(fechadoAte)}` : 'Nenhum mês fechado'}
      </CabecalhoDoCartao>
      {erro && <ErroComTentar mensagem="Não consegui ler quem fechou e reabriu cada mês." />}
      {!carregando && !erro && !atos.length && <MensagemVazia message="Quem fechou e reabriu cada mês aparece aqui." />}
      <ol aria-label="Trilha dos meses" className="flex max-h-96 flex-col gap-3 overflow-y-auto text-sm text-slate-600">
        {atos.map(({ acao, mes, por, em, motivo, pendencias }) => (
          <li key={`${mes} ${em}`} className="break-words">
            <p className="flex flex-wrap items-center gap-x-2">
              <span className="font-medium text-slate-900 tabular-nums">{mesBr(mes)}</span>
              <Selo tom={ATOS[acao][1]}>{ATOS[acao][0]}</Selo>
              {por}, {dataHoraBrAs(em)}
            </p>
            {motivo && <p>Motivo: {motivo}</p>}
            {pendencias && <p className="text-xs">Pendências: {pendencias.join('; ')}</p>}
          </li>
        ))}
      </ol>
    </Cartao>
  )
}
