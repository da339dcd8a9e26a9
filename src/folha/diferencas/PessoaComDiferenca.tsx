/*
 * Shows what changed for one person in a paid month: the proposals that can be settled, the
 * differences that are only displayed, and the notes and warnings that fit the case. It keeps no
 * state: marks and dismissal come in as props, and a missing prop removes its control. A reopened
 * month also takes away the main checkbox and the hints about where the difference will be paid.
 */
import { diaBr } from '@/data/calendario/textos'
import { comSinal, formatarCentavos } from '@/data/texto/dinheiro'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Botao } from '@/data/ui/pagina/Botao'
import { NATUREZAS_DO_LANCAMENTO } from '../lancamentos/naturezas'
import { nomeDoMes } from './lancarDiferencas'
import { ehDoAfastamento, REABERTA_SOZINHA } from './linhaComplementarDaPessoa'
import { ehAFavor } from './linhaDaComplementar'
import type { OutraDiferenca, PessoaComDiferencas, PropostaDeDiferenca } from './tipos'

type Marca = { checked: boolean; aoMudar: (marcado: boolean) => void }

interface Props {
  d: PessoaComDiferencas
  /**
   * When true, the person cannot be marked, and REABERTA_SOZINHA is shown at the end.
   */
  reaberta: boolean
  /** Faltam para quem só olha, ou não tem a permissão. */
  escolha?: Marca
  /**
   * If this is missing while escolha is present, a person with a leave settlement gets the notice
   * about the permission instead of the checkbox.
   */
  afastamento?: Marca
  aoDispensar?: () => void
}

/**
 * The common row for both kinds of difference; the amount arrives already formatted, sign
 * included.
 */
function Diferenca({ oQue, porque, valor, cor }: Record<'oQue' | 'porque' | 'valor' | 'cor', string>) {
  return (
    <li className="flex items-baseline justify-between gap-4">
      <span className="min-w-0">
        {oQue}
        <span className="block text-xs text-slate-600 first-letter:uppercase">{porque}</span>
      </span>
      <span className={`shrink-0 text-right font-medium tabular-nums max-sm:max-w-28 ${cor}`}>{valor}</span>
    </li>
  )
}

/**
 * The amount carries no direction of its own, ehAFavor gives it: a discount of 5000 centavos is
 * shown as -5000, in red.
 */
function Proposta({ proposta }: { proposta: PropostaDeDiferenca }) {
  const aFavor = ehAFavor(proposta)
  return (
    <Diferenca
      oQue={NATUREZAS_DO_LANCAMENTO[proposta.natureza].rotulo}
      porque={proposta.motivo}
      valor={comSinal(aFavor ? proposta.valorCentavos : -proposta.valorCentavos)}
      cor={aFavor ? 'text-emerald-700' : 'text-red-700'}
    />
  )
}

/** Sem "+": ninguém a lança, e pode ser um desconto. */
function SoMostrada({ outra: { rotulo, de, para } }: { outra: OutraDiferenca }) {
  // Only the first dash separates the name from the reason: "A — b — c" gives "A" and "b — c".
  // Without a dash the reason is empty.
  const [oQue = '', ...porque] = rotulo.split(' — ')
  const valor = para < 0 ? comSinal(para) : formatarCentavos(para)
  // A previous amount of zero is left out, so only the new one appears; from 10000 to 12000 shows
  // both, with the arrow.
  return (
    <Diferenca
      oQue={oQue}
      porque={porque.join(' — ')}
      valor={de ? `${formatarCentavos(de)} → ${valor}` : valor}
      cor="text-slate-600"
    />
  )
}

/**
 * Conditions that fail leave false in the list, and the filter keeps just the texts. The first
 * note needs every other explanation to be absent, so that it does not contradict a row or a
 * warning; the second can appear beside any of them.
 */
const notasDe = (d: PessoaComDiferencas): string[] =>
  [
    !d.saiuDaConta &&
      !d.propostas.length &&
      !d.outras.length &&
      !d.faltasComBatidas.length &&
      'Algo mudou depois do fechamento, mas o valor a pagar é o mesmo.',
    d.jaLancadoCentavos > 0 && `Já acertado antes: ${formatarCentavos(d.jaLancadoCentavos)}.`,
  ].filter(nota => typeof nota === 'string')

/**
 * Called only when there is at least one proposal or other difference. A single proposal in the
 * person's favour decides the advice, even beside discounts.
 */
function deQuemSaiu({ propostas, outras }: PessoaComDiferencas): string {
  if (propostas.some(ehAFavor)) return 'pague-a numa folha complementar'
  // No proposal is in their favour by now. Without other differences, what remains can only be
  // discounts, hence money paid in excess.
  return outras.length
    ? 'o que se dever à pessoa paga-se em recibo à parte, com o contador'
    : 'o que se pagou a mais combina-se com a pessoa'
}

export function PessoaComDiferenca({ d, reaberta, escolha, afastamento, aoDispensar }: Props) {
  // Decides between the leave checkbox and the permission notice; someone who can only look,
  // without escolha or afastamento, sees neither.
  const temAfastamento = d.propostas.some(ehDoAfastamento)
  // The name becomes a checkbox only if there is a proposal to settle; a person with nothing but
  // displayed differences keeps a plain name. Proposals are keyed by natureza, so a person must
  // not have two of the same one.
  return (
    <section aria-label={d.funcionarioNome} className="border-t border-slate-200 py-2 text-sm">
      <div className="flex items-center justify-between gap-3">
        {escolha && d.propostas.length > 0 && !reaberta ? (
          <LinhaDeMarcar {...escolha}>
            <span className="font-medium text-slate-900">{d.funcionarioNome}</span>
          </LinhaDeMarcar>
        ) : (
          <span className="py-1.5 font-medium text-slate-900">{d.funcionarioNome}</span>
        )}
        {aoDispensar && (
          <Botao variante="escritorio" className="shrink-0" onClick={aoDispensar}>
            Não é erro
          </Botao>
        )}
      </div>
      <div className="mt-1 sm:pl-6">
        {d.entraEm && d.propostas.length > 0 && !d.saiuEm && !reaberta && (
          <p className="mb-1 text-xs text-slate-600 first-letter:uppercase">
            entra na folha de {nomeDoMes(d.entraEm)}, a primeira aberta da empresa dela
          </p>
        )}
        <ul className="grid gap-1.5">
          {d.propostas.map(proposta => (
            <Proposta key={proposta.natureza} proposta={proposta} />
          ))}
          {d.outras.map(outra => (
            <SoMostrada key={outra.rotulo} outra={outra} />
          ))}
        </ul>
        {notasDe(d).map(nota => (
          <p key={nota} className="mt-1 text-xs text-slate-600">
            {nota}
          </p>
        ))}
        {temAfastamento && afastamento && <LinhaDeMarcar {...afastamento}>com o acerto do afastamento</LinhaDeMarcar>}
        {temAfastamento && escolha && !afastamento && (
          <AvisoEmLinha>
            O acerto do afastamento só entra com a permissão "Recalcular por afastamento o mês já pago".
          </AvisoEmLinha>
        )}
        {d.faltasComBatidas.length > 0 && (
          <AvisoEmLinha>
            Há um turno batido num dia com falta lançada ({d.faltasComBatidas.map(diaBr).join(', ')}): se a pessoa
            trabalhou, tire a falta, e a diferença aparece aqui.
          </AvisoEmLinha>
        )}
        {d.saiuDaConta && (
          <AvisoEmLinha>
            Recebeu nesta folha e hoje não está mais na conta do mês: confira a saída. Se estiver certa,{' '}
            {reaberta ? 'feche-a de novo' : d.comoReabrir}, e combine com ela o que recebeu a mais, se o termo não o
            descontou.
          </AvisoEmLinha>
        )}
        {d.saiuEm && d.propostas.length + d.outras.length > 0 && !reaberta && (
          <AvisoEmLinha>
            Saiu em {diaBr(d.saiuEm)}, e já nenhuma folha leva esta diferença: {deQuemSaiu(d)}.
          </AvisoEmLinha>
        )}
        {d.aMaoCentavos > 0 && (
          <AvisoEmLinha>
            Há {formatarCentavos(d.aMaoCentavos)} lançados à mão: confira se não é a mesma diferença
            {d.propostas.length > 0 && ' antes de marcar a pessoa'}.
          </AvisoEmLinha>
        )}
        {d.salarioDeHoje && <AvisoEmLinha>O fechamento não guardou o salário: a conta usou o de hoje.</AvisoEmLinha>}
        {reaberta && <AvisoEmLinha>{REABERTA_SOZINHA}</AvisoEmLinha>}
      </div>
    </section>
  )
}
