/*
 * Shows the summary of the day and, when there are alerts, a collapsible panel with them grouped.
 * The groups follow the order of GRUPOS_DE_ALERTAS, and each action button passes its action to
 * the parent through aoAgir. Whether the panel is open is remembered on the device.
 */
import { memo } from 'react'
import { AlertaRecolhivel } from '@/data/ui/avisos/AlertaRecolhivel'
import { IconeDeGravidade } from '@/data/ui/avisos/gravidade'
import { Botao } from '@/data/ui/pagina/Botao'
import { guardarNoAparelho, lerDoAparelho } from '@/shell/aparelho/guardados'
import { type AcaoDoAlerta, type Alerta, GRUPOS_DE_ALERTAS } from './alertas'

/**
 * Opening stores 'sim' and closing stores null. The starting state tests only for something other
 * than null, so a device with nothing stored starts closed.
 */
const CHAVE_DO_PAINEL = 'escalas.alertasAbertos'

interface Props {
  resumo: string
  alertas: readonly Alerta[]
  aoAgir: (acao: AcaoDoAlerta) => void
}

/**
 * acoes is optional, and an alert without it shows text alone. The buttons use acao.tipo as key,
 * so an alert must not carry two actions of the same tipo.
 */
const LinhaDoAlerta = ({
  alerta: { gravidade, titulo, sobre, detalhe, acoes },
  aoAgir,
}: { alerta: Alerta } & Pick<Props, 'aoAgir'>) => (
  <li className="flex flex-wrap items-center gap-x-3 gap-y-1.5 py-2">
    <div className="flex min-w-0 flex-1 basis-64 items-start gap-2">
      <IconeDeGravidade gravidade={gravidade} className="mt-[2.5px]" />
      <p className="min-w-0">
        <span className="font-medium text-slate-900">{titulo}</span> <span className="text-slate-700">· {sobre}</span>
        <span className="block text-slate-600 first-letter:uppercase">{detalhe}</span>
      </p>
    </div>
    {acoes?.map(acao => (
      <Botao key={acao.tipo} variante="escritorio" className="max-sm:ml-6" onClick={() => aoAgir(acao)}>
        {acao.rotulo}
      </Botao>
    ))}
  </li>
)

export const PainelDoDia = memo(({ resumo, alertas, aoAgir }: Props) => {
  // With no alerts the summary is plain text, so there is no empty panel to open.
  if (!alertas.length) return <p className="text-sm font-medium text-slate-900">{resumo}</p>
  return (
    <AlertaRecolhivel
      titulo={resumo}
      resumo={`Confira antes que vire falta (${alertas.length})`}
      abertoDeInicio={lerDoAparelho(CHAVE_DO_PAINEL) !== null}
      aoAlternar={aberto => guardarNoAparelho(CHAVE_DO_PAINEL, aberto ? 'sim' : null)}
    >
      <div className="flex max-h-[28rem] flex-col gap-2 overflow-y-auto pr-1">
        {GRUPOS_DE_ALERTAS.map(nome => {
          // The filter keeps the order in which the alerts came, and a group with none gets no
          // heading. An alert is drawn only if its grupo is listed in GRUPOS_DE_ALERTAS.
          const doGrupo = alertas.filter(({ grupo }) => grupo === nome)
          return (
            doGrupo.length > 0 && (
              <section key={nome}>
                <h2 className="text-xs font-semibold text-slate-600">{nome}</h2>
                <ul className="divide-y divide-slate-100">
                  {doGrupo.map(alerta => (
                    <LinhaDoAlerta key={alerta.chave} alerta={alerta} aoAgir={aoAgir} />
                  ))}
                </ul>
              </section>
            )
          )
        })}
      </div>
    </AlertaRecolhivel>
  )
})
