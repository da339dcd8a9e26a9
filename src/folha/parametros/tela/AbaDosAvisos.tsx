/*
 * Turns the list of notices into editable rows, each pairing a number of days with the text about
 * its cost, so an entry added to that list gets its row without a change here.
 */
import { AVISOS_DO_DP, diasDoAvisoDoDp } from '@/cadastro/parametros/avisosDoDp'
import { BlocoDosParametros } from './BlocoDosParametros'
import { NumeroDoParametro } from './campos'
import type { PropsDaAba } from './useRascunhoDosParametros'

/**
 * The computed key makes the change sent to mudar hold just the one field that was edited.
 */
export const AbaDosAvisos = ({ form, mudar }: PropsDaAba) => (
  <BlocoDosParametros id="avisos-de-prazo" titulo="Dias de antecedência">
    {AVISOS_DO_DP.map(({ campo, rotulo, custo, padrao, minimo, maximo }) => (
      <div key={campo} className="grid gap-x-6 gap-y-1 sm:grid-cols-[15rem_1fr]">
        <NumeroDoParametro
          rotulo={rotulo}
          dica={`De ${minimo} a ${maximo} dias; o padrão é ${padrao}.`}
          valor={diasDoAvisoDoDp(form, campo)}
          de={minimo}
          ate={maximo}
          aoMudar={dias => mudar({ [campo]: dias })}
        />
        <p className="max-w-prose text-sm text-slate-600 sm:pt-6">{custo}</p>
      </div>
    ))}
  </BlocoDosParametros>
)
