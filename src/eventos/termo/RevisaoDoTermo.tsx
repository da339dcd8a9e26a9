/*
 * Lays out what a person checks before signing: the contracted services with their prices, the
 * team with entry and exit times, and the integrity protocol. Both the office window and the link
 * page spread a whole term into it, so the two show the same content. The component keeps no state
 * and takes its wording for exits and reservations from dadosDoTermo. What became known after the
 * house signed goes in a notice below the team, apart from the list that was signed.
 */
import { Aviso } from '@/data/ui/avisos/Aviso'
import { formatarDinheiroDoEvento as dinheiro } from '../noite/contasDaNoite'
import { horaCurta } from './assinaturaDaEmpresa'
import { ressalvaDoQueVeioDepois, ressalvaDoTermo, saidaEmPalavras, type TermoDoEvento } from './dadosDoTermo'

/**
 * A null resumo removes the price section and leaves the rest. The two "depois" lists are not
 * picked out by name: they stay in the rest object and go together to ressalvaDoQueVeioDepois,
 * whose empty text means no notice. Amounts are in centavos and pass through dinheiro before being
 * shown.
 */
type Props = Pick<TermoDoEvento, 'resumo' | 'equipe' | 'chegaramDepois' | 'mudaramDepois' | 'hash' | 'cor'>

/** O que se confere antes de assinar. */
export const RevisaoDoTermo = ({ resumo, equipe, hash, cor, ...doQueVeioDepois }: Props) => (
  <div className="flex flex-col gap-4 text-sm">
    {resumo && (
      <section>
        <h2 className="font-semibold text-slate-900">Resumo do serviço contratado</h2>
        <ul className="divide-y divide-slate-100 tabular-nums">
          {resumo.porFuncao.map(({ funcao, qtd, unitCentavos, totalCentavos }, i) => (
            <li key={i} className="flex flex-wrap justify-between gap-x-3 py-1.5">
              <span className="uppercase">
                {funcao} <span className="text-slate-600 normal-case">× {qtd}</span>
              </span>
              <span>
                {dinheiro(unitCentavos)} · <strong>{dinheiro(totalCentavos)}</strong>
              </span>
            </li>
          ))}
          <li className="flex flex-wrap justify-between gap-x-3 py-1.5 font-semibold">
            <span>Total — {resumo.totalPessoas} pessoa(s)</span>
            <span style={{ color: cor }}>{dinheiro(resumo.totalGeralCentavos)}</span>
          </li>
        </ul>
      </section>
    )}
    <section>
      <h2 className="font-semibold text-slate-900">Equipe que prestou o serviço ({equipe.length})</h2>
      <ul
        className="max-h-72 divide-y divide-slate-100 overflow-y-auto pb-8 -outline-offset-2 [mask-image:linear-gradient(to_bottom,black_calc(100%-2.5rem),transparent)]"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: quem usa o teclado também rola a lista.
        tabIndex={0}
      >
        {equipe.map((pessoa, i) => (
          <li key={i} className="flex justify-between gap-3 py-1.5">
            <span className="min-w-0">
              <span className="block font-medium text-slate-900">{pessoa.nome}</span>
              <span className="block text-xs text-slate-600">
                <span className="uppercase">{pessoa.funcao}</span>
                {pessoa.cpf && ` · ${pessoa.cpf}`}
                {pessoa.lancada && ' · lançado pela coordenação'}
              </span>
            </span>
            <span className="shrink-0 tabular-nums">
              {horaCurta(pessoa.entrada)} → {saidaEmPalavras(pessoa)}
            </span>
          </li>
        ))}
      </ul>
      {ressalvaDoQueVeioDepois(doQueVeioDepois) && <Aviso>{ressalvaDoQueVeioDepois(doQueVeioDepois)}</Aviso>}
    </section>
    <p className="text-xs text-slate-600">
      Presenças registradas por reconhecimento facial no local, com GPS{ressalvaDoTermo(equipe)}. Protocolo de
      integridade: <b className="font-mono">{hash}</b>
    </p>
  </div>
)
