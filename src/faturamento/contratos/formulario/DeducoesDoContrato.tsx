/*
 * Edits what a contract takes off the invoice value before INSS is computed, and shows the effect
 * on the monthly value as the user types. The rule itself lives in the parent: each row sends
 * partial changes through the callback and keeps only its display mode. For every item either the
 * amount or the percentage is in use, and the row clears the other one.
 */
import { useState } from 'react'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { hoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoPercentual } from '@/data/ui/formulario/CampoPercentual'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import type { RegraDeRetencao } from '../../retencoes/tipos'
import { previaDasDeducoes } from './previaDasDeducoes'

export interface PropsDaRegra {
  regra: RegraDeRetencao
  ajustar: (mudanca: Partial<RegraDeRetencao>) => void
}

/**
 * The keys are prefixes of the rule's fields: each needs a matching "Centavos" and "Pct" field, as
 * the row derives both names.
 */
const ITENS = {
  materialDiscriminado: 'Material e equipamento',
  valeTransporte: 'Vale-transporte',
  alimentacao: 'Alimentação fornecida',
} as const

function LinhaDaDeducao({ item, regra, ajustar }: PropsDaRegra & { item: keyof typeof ITENS }) {
  // For 'valeTransporte' this gives 'valeTransporteCentavos' and 'valeTransportePct'.
  const [valor, pct, rotulo] = [`${item}Centavos`, `${item}Pct`, ITENS[item]] as const
  // Read from the rule once, at mount. It can't be derived on each render, because a percentage
  // still at 0 would throw the user back to the amount field before anything was typed.
  const [emPercentual, setEmPercentual] = useState((regra[pct] ?? 0) > 0)
  // Clears the side being left, so no hidden figure remains in the rule: choosing 'pct' sends the
  // amount as 0. Switching back therefore starts from zero, not from the earlier amount.
  function trocarOModo(modo: string) {
    setEmPercentual(modo === 'pct')
    ajustar({ [modo === 'pct' ? valor : pct]: 0 })
  }
  return (
    <div className="grid grid-cols-2 items-start gap-x-3 gap-y-1 sm:grid-cols-[minmax(0,1fr)_12rem_10rem]">
      <span className="text-sm text-slate-800 max-sm:col-span-2 sm:py-2">{rotulo}</span>
      <Selecao
        aria-label={`${rotulo}: como informar`}
        value={emPercentual ? 'pct' : 'valor'}
        aoEscolher={trocarOModo}
        opcoes={{ valor: 'Valor fixo (R$)', pct: '% do valor da nota' }}
      />
      {emPercentual ? (
        <CampoPercentual
          aria-label={`${rotulo} (%)`}
          value={regra[pct] ?? 0}
          aoMudar={novo => ajustar({ [pct]: novo, [valor]: 0 })}
        />
      ) : (
        <CampoDinheiro
          aria-label={`${rotulo} (R$)`}
          valueCents={regra[valor]}
          aoMudar={novo => ajustar({ [valor]: novo, [pct]: 0 })}
        />
      )}
    </div>
  )
}

/**
 * The gross value is split off so that the remaining props can be spread unchanged into each row.
 */
export function DeducoesDoContrato({ brutoCentavos, ...props }: PropsDaRegra & { brutoCentavos: number }) {
  const { regra, ajustar } = props
  // Recomputed on every render from the rule being edited. It may come back empty, which is why
  // the text and the warning below are read optionally.
  const previa = previaDasDeducoes(brutoCentavos, regra, hoje(), useFonteDaBase())
  // The material row exists only while the contract foresees material. The preview paragraph stays
  // mounted even when empty, so that screen readers announce its text when it changes.
  return (
    <SubsecaoDoFormulario
      titulo="Deduções da base do INSS"
      descricao="O que sai do valor da nota antes de calcular o INSS. Vale para toda nota deste contrato; no mês, dá para trocar na fatura ou na medição."
    >
      {regra.preveMaterial && <LinhaDaDeducao item="materialDiscriminado" {...props} />}
      <LinhaDaDeducao item="valeTransporte" {...props} />
      <LinhaDaDeducao item="alimentacao" {...props} />
      {regra.preveMaterial ? (
        <LinhaDeMarcar
          checked={!!regra.contratoDiscriminaMaterial}
          aoMudar={contratoDiscriminaMaterial => ajustar({ contratoDiscriminaMaterial })}
          detalhe="Sem marcar, a base do INSS nunca fica abaixo de metade do valor da nota (o mínimo da lei para vigilância e demais serviços)."
        >
          O contrato mostra quanto custa o material.
        </LinhaDeMarcar>
      ) : (
        <NotaDoFormulario>
          Material e equipamento só entram se o contrato prevê material (marque acima).
        </NotaDoFormulario>
      )}
      <p aria-live="polite" className="text-sm text-slate-900 tabular-nums empty:hidden">
        {previa?.texto}
      </p>
      {previa?.passamDoValor && (
        <Aviso papel="alert">
          As deduções passam do valor mensal: numa nota assim nada é deduzido e o INSS sai sobre o valor cheio.
        </Aviso>
      )}
      <p className="text-xs text-slate-600">
        Só deduz o que estiver escrito no contrato e na nota. A nota fiscal mostra cada dedução na descrição (IN RFB nº
        2.110/2022, arts. 116, 117 e 120).
      </p>
    </SubsecaoDoFormulario>
  )
}
