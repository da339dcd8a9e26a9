/*
 * Draws one step of the 13º: its state, total, warnings, and the controls to close or reopen it.
 * The record in `passo.fechamento` gives three states: none means open, 'fechada' means closed,
 * and any other situation is shown as reopened. That state decides which payment day is proposed,
 * which warning comes first and which controls appear. The only local state is the day picked by
 * the user; the choice of people and the actions come from the parent. With null `acoes` the same
 * information is shown without controls.
 */
import { useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { dataHoraBrAs, diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { emLista } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Botao } from '@/data/ui/pagina/Botao'
import {
  O_QUE_A_PARCELA_PAGA,
  type ParcelaDoDecimo,
  ROTULOS_DAS_PARCELAS_DO_DECIMO,
  temDiferencaAPagar,
  totaisDoDecimo,
} from '@/folha/decimo/decimoFechado'
import { avisoDaPensaoDoDecimo } from '@/folha/decimo/pensaoDoDecimo'
import type { EscolhaDaReaberta } from '@/folha/fechamento/escolhaDaReaberta'
import { avisoDoDiaDaDiferenca } from '@/folha/fechamento/partesDoPagamento'
import { QuemRecalcular } from '@/folha/fechamento/QuemRecalcular'
import { type ItemDoDecimo, somaDosItens } from '../itensDoDecimo'
import type { PassoDaParcela } from '../passoDaParcela'
import { avisoDaDataDoDecimo } from '../prazosDoDecimo'

/**
 * Fixed texts for each instalment. The deadline has no year, which is joined on when it is
 * displayed, as in 30/11/2026.
 */
const PASSOS = {
  primeira: {
    numero: 1,
    prazo: '30/11',
    como: 'a metade, sem desconto',
    botao: 'Fechar a 1ª parcela',
  },
  anual: {
    numero: 2,
    prazo: '20/12',
    como: 'com o INSS e o IRRF, abatendo o que foi adiantado',
    botao: 'Fechar o 13º completo',
  },
} as const

interface Props {
  ano: number
  parcela: ParcelaDoDecimo
  passo: PassoDaParcela
  escolha: EscolhaDaReaberta
  aoEscolher: (escolha: EscolhaDaReaberta) => void
  diaSugerido: Dia
  /** De quem a pensão abate o imposto, e não se tira do 13º. */
  pensoes: readonly ItemDoDecimo[]
  /** É o próximo a fechar. */
  daVez: boolean
  /**
   * Reason that stops this instalment from being closed. It disables the closing button and hides
   * the choice of people, but has no effect on reopening.
   */
  impedimento: string | null
  /** Sem elas, só se olha. */
  acoes: { ocupado: boolean; fechando: boolean; fechar: (pagamentoEm: Dia) => void; reabrir: () => void } | null
}

/**
 * Limit on names written out in a warning; the rest are only counted.
 */
const A_VISTA = 8

/**
 * Names those whose pension reduces the tax and gives the total. With 10 people, 8 names are
 * shown, then "mais 2", while the sum still covers all 10.
 */
function AvisoDasPensoes({ pensoes }: Pick<Props, 'pensoes'>) {
  if (!pensoes.length) return null
  const nomes = pensoes.slice(0, A_VISTA).map(({ func, r }) => {
    // With a single person the amount beside the name would repeat the total in the sentence after
    // it, so it is left out.
    const quanto = pensoes.length > 1 ? ` (${formatarCentavos(r.abatidoPelaPensaoCentavos)})` : ''
    return func.nome + quanto
  })
  const resto = pensoes.length - nomes.length
  return (
    <AvisoEmLinha>
      <b>{emLista(resto ? [...nomes, `mais ${resto}`] : nomes)}.</b>{' '}
      {avisoDaPensaoDoDecimo(somaDosItens(pensoes, 'abatidoPelaPensaoCentavos'))}
    </AvisoEmLinha>
  )
}

export function PassoDoDecimo(props: Props) {
  const { ano, parcela, passo, diaSugerido, pensoes, daVez, impedimento, acoes } = props
  const { fechamento, linhas, fora, mudariam } = passo
  const { numero, prazo, como, botao } = PASSOS[parcela]
  // The day is stored with the reopening time in force when it was picked. A later reopening
  // changes that time and makes the choice lapse without an effect to clear it.
  const [escolhido, setEscolhido] = useState<{ dia: Dia; reabertaEm: string | undefined }>()
  const reabertaEm = fechamento?.reabertaEm
  // O que se escolheu antes de reabrir é o dia do que já se pagou.
  const diaEscolhido = escolhido?.reabertaEm === reabertaEm ? escolhido?.dia : undefined
  // Only a closing in force counts as `fechada`; a reopened one becomes null here, but its data
  // stays available in `fechamento`.
  const fechada = fechamento?.situacao === 'fechada' ? fechamento : null
  const diaDaDiferenca = !fechada && avisoDoDiaDaDiferenca(fechamento?.pagamentoEm, reabertaEm)
  // O que falta pagar não saiu no dia que já passou: só quem fecha sabe em qual sai.
  const outroDia = diaDaDiferenca && fechamento && temDiferencaAPagar(linhas, fechamento)
  // The first available value wins: the closed date, the day picked since the last reopening, a
  // blank when a difference needs a new day, the reopened record's date, and finally the
  // suggestion. For a payment on 20/11 that was reopened with money still owed, the field starts
  // blank; with nothing owed, it proposes 20/11 again.
  const pagamentoEm = fechada?.pagamentoEm ?? diaEscolhido ?? (outroDia ? '' : (fechamento?.pagamentoEm ?? diaSugerido))
  // One message is shown at a time, by urgency: what prevents closing, then the day of the
  // difference, then the check of the date against the deadline. A closed step skips the first
  // two.
  const aviso = (!fechada && impedimento) || diaDaDiferenca || avisoDaDataDoDecimo(ano, parcela, pagamentoEm)
  // The totals cover every line, and `O_QUE_A_PARCELA_PAGA` selects which of them this instalment
  // pays.
  const totais = totaisDoDecimo(linhas)
  const rotulo = ROTULOS_DAS_PARCELAS_DO_DECIMO[parcela]
  // `daVez` only changes the look of the closing button and doesn't block it, so the complete 13º
  // can be closed first; `useFecharDecimo` then asks for confirmation. The choice of people
  // appears only for a reopened step that has actions and no impediment.
  return (
    <section aria-label={rotulo} className="flex min-w-0 flex-col gap-2 rounded-lg border border-slate-200 p-4 text-sm">
      <div>
        <div className="flex items-start justify-between gap-2">
          <h4 className="font-semibold text-slate-900">
            Passo {numero} · {rotulo}
          </h4>
          <Selo tom={fechada ? 'ok' : fechamento ? 'atencao' : 'neutro'}>
            {fechada ? 'Fechada' : fechamento ? 'Reaberta' : 'Em aberto'}
          </Selo>
        </div>
        <p className="text-slate-600">
          paga até {prazo}/{ano} — {como}
        </p>
      </div>
      <p className="text-slate-600 tabular-nums">
        <b className="text-lg text-slate-900">{formatarCentavos(totais[O_QUE_A_PARCELA_PAGA[parcela]])}</b> para{' '}
        {quantidadeComNome(totais.pessoas, 'pessoa', 'pessoas')}
      </p>
      {fechamento?.reabertaEm && (
        <p className="wrap-anywhere text-slate-600">
          Reaberta por {fechamento.reabertaPor} em {dataHoraBrAs(fechamento.reabertaEm)}: {fechamento.motivoReabertura}
        </p>
      )}
      {aviso && <AvisoEmLinha>{aviso}</AvisoEmLinha>}
      {fora.slice(0, A_VISTA).map(nome => (
        <AvisoEmLinha key={nome}>{nome} não está neste 13º: reabra-o e feche marcando só esta pessoa.</AvisoEmLinha>
      ))}
      {fora.length > A_VISTA && <AvisoEmLinha>E mais {fora.length - A_VISTA} na mesma situação.</AvisoEmLinha>}
      <AvisoDasPensoes pensoes={pensoes} />
      {fechada && mudariam.length > 0 && (
        <AvisoEmLinha>
          Com as horas de dezembro, o 13º de {quantidadeComNome(mudariam.length, 'pessoa', 'pessoas')} muda, e a
          diferença acerta-se até 10/01/{ano + 1}. Aperte "Reabrir": ao lado de cada nome está quanto.
        </AvisoEmLinha>
      )}
      {acoes && fechamento && !fechada && !impedimento && (
        <QuemRecalcular {...passo} escolha={props.escolha} aoEscolher={props.aoEscolher} />
      )}
      <div className="mt-auto flex flex-wrap items-end justify-between gap-3">
        {fechada && (
          <p className="min-w-0 flex-1 basis-48 text-slate-600">
            Fechada por {fechada.fechadaPor} em {dataHoraBrAs(fechada.fechadaEm)}. Pagamento em {diaBr(pagamentoEm)}.
          </p>
        )}
        {acoes && fechada && (
          <Botao variante="secundario" disabled={acoes.ocupado} onClick={acoes.reabrir}>
            Reabrir
          </Botao>
        )}
        {acoes && !fechada && (
          <>
            <CampoForm label="Dia do pagamento" className="w-44">
              <CampoData value={pagamentoEm} aoMudar={dia => setEscolhido({ dia, reabertaEm })} />
            </CampoForm>
            <Botao
              variante={daVez ? 'primario' : 'secundario'}
              disabled={acoes.ocupado || !!impedimento}
              onClick={() => acoes.fechar(pagamentoEm)}
            >
              {acoes.fechando ? 'Fechando…' : botao}
            </Botao>
          </>
        )}
      </div>
    </section>
  )
}
