/*
 * Lets the user reopen a closed month, giving a reason, and shows who closed and reopened it. The
 * button just opens the dialog; the server call happens on confirmation, and the history is read
 * separately from the month's own record.
 */
import { useState } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { dataHoraBrAs, diaBr, mesBr } from '@/data/calendario/textos'
import { useDoc } from '@/data/leituras/ganchos'
import { JanelaDeMotivo } from '@/data/ui/janelas/JanelaDeMotivo'
import { Botao } from '@/data/ui/pagina/Botao'
import { reabrirMesFinanceiro } from '../acoes'
import { FECHAMENTOS_DO_FINANCEIRO, type FechamentoFinanceiro, recusaDoMotivo } from '../fechamentoDoMes'

export function ReabrirOMes({ mes, fechadoAte }: { mes: Mes; fechadoAte: Mes }) {
  const [aberta, setAberta] = useState(false)

  // The reason arrives from the dialog, which is also given recusaDoMotivo to check it. A failed
  // call rejects before the success sentence is returned.
  async function reabrir(motivo: string) {
    await reabrirMesFinanceiro({ mes, motivo })
    return `${mesBr(mes)} reaberto.`
  }

  // Months are yyyy-mm strings, so < compares them in time: reopening 2025-05 with 2025-06 closed
  // shows the warning about later months, while reopening 2025-06 does not.
  return (
    <>
      <Botao variante="secundario" onClick={() => setAberta(true)}>
        Reabrir {mesBr(mes)}
      </Botao>
      <JanelaDeMotivo
        aberto={aberta}
        titulo={`Reabrir ${mesBr(mes)}?`}
        resumo={
          <p>
            Os lançamentos voltam a poder mudar, e o que o contador já recebeu pode deixar de bater.{' '}
            {mes < fechadoAte && <b>Reabrem junto os meses seguintes, até {mesBr(fechadoAte)}.</b>}
          </p>
        }
        rotulo="Motivo da reabertura"
        dica="Fica registrado, com o seu nome e a hora."
        botao="Reabrir o mês"
        conferir={recusaDoMotivo}
        oQueSeFazia="reabrir o mês"
        aoFechar={() => setAberta(false)}
        aoConfirmar={reabrir}
      />
    </>
  )
}

export function HistoricoDoMes({ mes }: { mes: Mes }) {
  const { data } = useDoc<FechamentoFinanceiro>(FECHAMENTOS_DO_FINANCEIRO, mes)
  // Covers a record that is still loading or absent, and one that was never reopened; both end
  // with an empty list instead of an error.
  const { concluidoPor, concluidoEm, reaberturas = [] } = data ?? {}
  // A record may exist with neither a closing nor a reopening, for instance with just the
  // invoicing part; nothing is drawn then.
  if (!concluidoPor && !reaberturas.length) return null
  return (
    <ul aria-label="Histórico do mês" className="flex flex-col gap-1 break-words text-slate-600">
      {concluidoPor && (
        <li>
          Último fechamento: {concluidoPor}, em {diaBr(concluidoEm)}.
        </li>
      )}
      {reaberturas.toReversed().map(({ por, em, motivo }) => (
        <li key={em}>
          Reaberto por {por} em {dataHoraBrAs(em)}: {motivo}
        </li>
      ))}
    </ul>
  )
}
