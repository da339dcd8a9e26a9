/*
 * Draws one policy as a card: its situation, scope, food rules and VT with the origin of each
 * number, then problems, notices and history. The policy's own refusals are worked out here, while
 * the company names, notices and buttons arrive ready from the parent. The card changes nothing by
 * itself.
 */
import type { ReactNode } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { politicasAplicaveis } from '../../politica/escolha'
import { conferirRegrasDeAlimentacao, UNIDADES } from '../../politica/regras'
import type { PoliticaBeneficio } from '../../tipos'
import { caminhoDaRegra } from '../campos'
import { procedenciaDoCampo } from '../procedencia'
import { abrangenciaDa } from '../textos'
import { ListaDeAvisos, SeloDaOrigem } from './pecas'

/**
 * The order of the tests matters: a draft is a draft whatever its dates, and a successor outranks
 * the validity period. Seen on 2026-04-10, a policy with vigenteDe 2026-05-01 reads 'Vale a partir
 * de'. The last day still counts as in use, because vigenteAte must be before today to read
 * 'Vencida'.
 */
function situacaoDa({ situacao, substituidaPor, vigenteDe, vigenteAte }: PoliticaBeneficio): [Tom, string] {
  if (situacao !== 'ativa') return ['atencao', 'Rascunho']
  // The successor's date isn't compared with today, so this label shows even while the change is
  // still ahead; the text carries the date for that reason.
  if (substituidaPor) return ['neutro', `Substituída a partir de ${diaBr(substituidaPor.aPartirDe)}`]
  if (vigenteDe > hoje()) return ['info', `Vale a partir de ${diaBr(vigenteDe)}`]
  return vigenteAte && vigenteAte < hoje() ? ['grave', 'Vencida'] : ['ok', 'Em uso']
}

interface Props {
  politica: PoliticaBeneficio
  /**
   * Already joined into one text; when empty it is dropped from the line under the title.
   */
  empresas: string
  /**
   * Shown in the softer tone, apart from the refusals computed in the card.
   */
  avisos: readonly string[]
  acoes: ReactNode
}

export function CartaoDaPolitica({ politica, empresas, avisos, acoes }: Props) {
  // Older or new policies may carry no historico; the default keeps the length test below working.
  const { nome, registro, sindicatoLaboral, vt, historico = [] } = politica
  const [tom, situacao] = situacaoDa(politica)
  // Splits the food rules into those that can be shown as lines and the messages for those
  // refused, which go to the serious list further down.
  const { regras, recusadas } = conferirRegrasDeAlimentacao(politica)
  // Takes a field path inside the policy, such as 'vt.descontoPct', so the seal speaks of that
  // number and not of the policy as a whole.
  const selo = (caminho: string) => <SeloDaOrigem procedencia={procedenciaDoCampo(politica, caminho)} />
  // politicasAplicaveis receives a list with just this policy, so its refusals concern this card
  // alone, and they are listed ahead of the refused rules. The list of values hides itself when
  // there is neither a rule nor a VT, and a rule without desconto shows a discount of zero
  // percent.
  return (
    <article aria-label={nome} className="cartao flex flex-col gap-3 text-sm">
      <div className="flex flex-wrap items-start justify-between gap-x-4 gap-y-2">
        <div className="min-w-0 flex-1 basis-80">
          <h3 className="font-semibold text-slate-900">
            {nome} <Selo tom={tom}>{situacao}</Selo>
          </h3>
          <p className="mt-0.5 text-xs text-slate-600">
            {[abrangenciaDa(politica), empresas, sindicatoLaboral, registro].filter(Boolean).join(' · ')}
          </p>
        </div>
        <div className="flex flex-wrap gap-2">{acoes}</div>
      </div>
      <ul className="flex flex-col gap-1 text-slate-700 tabular-nums empty:hidden">
        {regras.map(({ id, tipo, valorCentavos, unidade, clausula, desconto }) => (
          <li key={id}>
            <b className="font-semibold text-slate-900">
              {tipo} {formatarCentavos(valorCentavos)}
            </b>{' '}
            {selo(`${caminhoDaRegra(id)}valorCentavos`)} por {UNIDADES[unidade]}, desconto de{' '}
            {desconto?.modo === 'ate' && 'até '}
            {percentualEmTexto(desconto?.percentual ?? 0)} ({clausula})
          </li>
        ))}
        {vt && (
          <li>
            <b className="font-semibold text-slate-900">VT</b> desconto de {percentualEmTexto(vt.descontoPct)}{' '}
            {selo('vt.descontoPct')} do salário-base ({vt.clausula})
          </li>
        )}
      </ul>
      <ListaDeAvisos tom="grave" itens={[...politicasAplicaveis([politica]).recusadas, ...recusadas]} />
      <ListaDeAvisos tom="atencao" itens={avisos} />
      {historico.length > 0 && (
        <details>
          <summary className="cursor-pointer text-xs text-slate-600">Histórico ({historico.length})</summary>
          <div className="mt-2">
            <ListaDeAvisos tom="neutro" itens={historico.map(({ em, detalhe }) => `${dataHoraBr(em)} — ${detalhe}`)} />
          </div>
        </details>
      )}
    </article>
  )
}
