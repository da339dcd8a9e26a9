/*
 * Shows the dated history of the contract and lets an editor move or undo its latest change. The
 * rows come from `historicoDoContrato`, while the change that can be acted on is the last one in
 * date order. Undoing asks for confirmation, writes the earlier values through `gravarAgora` and
 * then drops the eSocial draft of that date; moving the date is left to its own window.
 */
import { CalendarDays, Undo2 } from 'lucide-react'
import { useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { historicoDoContrato, mudancasOrdenadas } from '../contrato/vigenciaContratual'
import { descartarRascunhoDaMudanca } from '../esocial/descartarRascunhoDaMudanca'
import { fimDoContratoAnterior } from '../readmissao'
import type { Funcionario } from '../tipos'
import { DeEPara } from './DeEPara'
import { mudancaPorDesfazer } from './desfazerMudanca'
import { JanelaDaDataDaMudanca } from './JanelaDaDataDaMudanca'
import type { PropsDaAba } from './tipos'

/** As mudanças datadas de salário, cargo e jornada; a última pode mudar de data ou ser desfeita. */
export function MudancasDoContrato({ ficha }: PropsDaAba) {
  const { guardada, gravarAgora, pode } = ficha
  const notify = useToast()
  const { gravar, gravando: desfazendo } = useGravacao()
  const [trocandoAData, setTrocandoAData] = useState(false)
  // The actions are tied to this entry by its date, so an older row never receives the buttons.
  const ultima = mudancasOrdenadas(guardada?.vigenciasContratuais).at(-1)
  const linhas = guardada && historicoDoContrato(guardada)
  if (!guardada || !ultima || !linhas?.length) return null
  // A readmissão é o começo do contrato: corrige-se, e não se desfaz por aqui.
  const { admissao = '' } = guardada
  const saidaAnterior = fimDoContratoAnterior(guardada)
  // For display only: a change dated between the end of the previous contract and the readmission
  // is shown on the admission day. With an exit on 2024-01-31 and admission on 2024-03-01, a
  // change of 2024-02-01 appears as 2024-03-01, while one of 2024-01-15 keeps its day. Keys and
  // comparisons go on using the stored date.
  const diaDe = (dia: Dia) => (saidaAnterior && dia > saidaAnterior && dia < admissao ? admissao : dia)

  // Receives the ficha as an argument because TypeScript does not carry the null check on
  // `guardada` into a hoisted function. It returns null when nothing was done, either because
  // there is nothing to undo or because the user declined, and '' after the write.
  async function desfazer(daFicha: Funcionario): Promise<string | null> {
    const volta = mudancaPorDesfazer(daFicha)
    if (!volta) return null
    const dia = diaBr(volta.aPartirDe)
    const confirmou = await pedirConfirmacao({
      titulo: `Desfazer a mudança de ${dia}?`,
      mensagem: volta.oQueVolta,
      tom: 'atencao',
      confirmar: 'Desfazer',
    })
    if (!confirmou) return null
    // Comes before discarding the draft: if the write throws, the draft is still there along with
    // the change it belongs to.
    await gravarAgora(
      volta.registro,
      `Mudança de ${dia} desfeita: a ficha voltou aos valores de antes. O rascunho do S-2206 daquela data, se havia, é descartado.`,
    )
    await descartarRascunhoDaMudanca(daFicha.id, volta.aPartirDe, notify)
    return ''
  }

  // The buttons need three things: the row of the latest change, permission to edit and, when
  // there was a previous contract, a date strictly after the admission. That last test keeps them
  // off the row of the readmission itself, whose date equals the admission.
  return (
    <SecaoDaPagina>
      <h3 className="text-sm font-semibold text-slate-900">Histórico do contrato</h3>
      <ol aria-label="Histórico do contrato" className="mt-1 divide-y divide-slate-100">
        {linhas.map(({ aPartirDe, dtEf, motivo, mudancas, por }) => (
          <li key={aPartirDe} className="flex flex-wrap items-start gap-x-4 gap-y-1 py-2 text-sm">
            <span className="w-24 shrink-0 font-medium text-slate-900 tabular-nums">{diaBr(diaDe(aPartirDe))}</span>
            <span className="min-w-48 flex-1">
              {mudancas.map(({ campo, ...textos }) => (
                <DeEPara key={campo} {...textos} />
              ))}
              <span className="text-xs text-slate-600">
                {[motivo, dtEf && `com efeito desde ${diaBr(dtEf)}`, por && `por ${por}`].filter(Boolean).join(' · ')}
              </span>
            </span>
            {aPartirDe === ultima.aPartirDe && (!saidaAnterior || aPartirDe > admissao) && pode.editar && (
              <span className="flex gap-2">
                <Botao
                  variante="escritorio"
                  icone={<CalendarDays aria-hidden size={14} />}
                  disabled={desfazendo}
                  onClick={() => setTrocandoAData(true)}
                >
                  Trocar a data
                </Botao>
                <Botao
                  variante="escritorio"
                  icone={<Undo2 aria-hidden size={14} />}
                  disabled={desfazendo}
                  onClick={() => void gravar(() => desfazer(guardada), 'desfazer a mudança')}
                >
                  {desfazendo ? 'Desfazendo…' : 'Desfazer'}
                </Botao>
              </span>
            )}
          </li>
        ))}
      </ol>
      {trocandoAData && (
        <JanelaDaDataDaMudanca
          guardada={guardada}
          ultima={ultima}
          gravarAgora={gravarAgora}
          aoFechar={() => setTrocandoAData(false)}
        />
      )}
    </SecaoDaPagina>
  )
}
