/*
 * Finds which remembered fields of a company form moved from one value to another and asks from
 * which month the new values hold. The hook keeps only the user's answer in state and works out
 * the old values again on each render. The component receives the hook's result and shows the
 * question only while there are old values to name.
 */
import { camposLembrados, passouAOutro, type ValeDesde } from '@nuvem/comum/anteriores'
import { valorNoCampo } from '@nuvem/comum/consulta'
import { type ReactNode, useState } from 'react'
import { formatarCnpj } from '@/data/texto/documento'
import { comVirgula, percentualEmTexto } from '@/data/texto/numeros'
import { DesdeQuando } from '@/data/ui/formulario/DesdeQuando'
import {
  desdeQuandoAoAbrir,
  erroDoDesdeQuando,
  type RespostaDesdeQuando,
} from '@/data/ui/formulario/respostaDesdeQuando'
import { CAMPO_INTEIRO } from '@/data/ui/formulario/secoes'
import { classificacoesTributarias } from '../dominios'
import type { Empresa } from '../tipos'
import { NOMES_DOS_REGIMES } from './encargos'
import { LEMBRADOS_DA_EMPRESA } from './lembrados'

type CampoLembrado = keyof typeof LEMBRADOS_DA_EMPRESA.porMes

/**
 * Takes unknown so that one function can serve both FAP fields; Number accepts a value held as
 * text or as a number.
 */
const noFap = (fap: unknown) => `FAP ${comVirgula(Number(fap))}`

/**
 * The never parameter lets each entry declare its own value type, at the price of a cast by the
 * caller. A field with no entry gets the general phrase.
 */
const COMO_SE_LE: Partial<Record<CampoLembrado, (valor: never) => string>> = {
  regimeTributario: (regime: keyof typeof NOMES_DOS_REGIMES) => NOMES_DOS_REGIMES[regime],
  anexoSimples: (anexo: string) => `anexo ${anexo}`,
  simplesPct: (pct: number) => `Simples de ${percentualEmTexto(pct)}`,
  issPct: (pct: number) => `ISS de ${percentualEmTexto(pct)}`,
  encargos: () => 'os encargos de antes',
  cnaePreponderante: (cnae: string) => `CNAE ${cnae}`,
  fap: noFap,
  'esocial.classTrib': (codigo: string) =>
    classificacoesTributarias.find(item => item.codigo === codigo)?.texto ?? `classificação ${codigo}`,
  'esocial.indDesFolha': (tem: string) => `${tem === '1' ? 'com' : 'sem'} desoneração da folha`,
  'esocial.fpas': (fpas: string) => `FPAS ${fpas}`,
  'esocial.codTercs': (codigo: string) => `terceiros ${codigo}`,
  'esocial.fapForaDaBase': noFap,
  'esocial.planoDeSaude': (plano: { cnpjOperadora: string }) => `operadora ${formatarCnpj(plano.cnpjOperadora)}`,
  'reinf.optanteCprb': (optante: boolean) => `${optante ? 'com' : 'sem'} CPRB`,
}

/** O que passa de um valor a outro, e de que a folha ou o governo leem o passado; cada um como se lia. */
const oQueMudaNaEmpresa = (era: Partial<Empresa>, agora: Partial<Empresa>): string[] =>
  camposLembrados({ porMes: LEMBRADOS_DA_EMPRESA.porMes }).flatMap(({ campo, emBranco }) => {
    const [antes, depois] = [era, agora].map(empresa => valorNoCampo({ id: '', dados: { ...empresa } }, campo))
    // An empty list makes flatMap drop the field.
    if (!passouAOutro(antes, depois, emBranco)) return []
    // The phrase names the old value: an anexoSimples that was III gives "anexo III".
    return COMO_SE_LE[campo as CampoLembrado]?.(antes as never) ?? 'o que estava na ficha'
  })

/** Desde que mês vale o que se mudou num formulário da empresa. `era` e `agora` são o que ele gravaria. */
export function useMudancaDaEmpresa(empresa: Empresa | null, era: Partial<Empresa>, agora: Partial<Empresa>) {
  const [dada, responder] = useState<RespostaDesdeQuando | undefined>()
  // Compares with undefined instead of using ??, so that a null answer would be kept and not
  // replaced by the opening one.
  const resposta = dada === undefined ? desdeQuandoAoAbrir(empresa?.criadoEm) : dada
  // Two fields can yield the same phrase, as both FAP fields do at equal values; the Set below
  // keeps one.
  const eram = empresa ? oQueMudaNaEmpresa(era, agora) : []
  // With nothing changed no month goes out, even if an answer was given earlier.
  const valeDesde: ValeDesde | undefined = eram.length ? (resposta ?? undefined) : undefined
  return {
    valia: [...new Set(eram)].join(', '),
    resposta,
    responder,
    valeDesde,
    erro: eram.length > 0 && erroDoDesdeQuando(resposta),
    recomecar: () => responder(undefined),
  }
}

interface Props {
  mudanca: ReturnType<typeof useMudancaDaEmpresa>
  error?: ReactNode
}

export const MudancaDaEmpresa = ({ mudanca: { valia, resposta, responder }, error }: Props) =>
  valia && (
    <DesdeQuando
      // O campo que mudou pode estar longe, e outros vêm pelo meio.
      pergunta={`Antes: ${valia}. Desde que mês mudou?`}
      valor={resposta}
      aoMudar={responder}
      valia={valia}
      porMes
      error={error}
      className={CAMPO_INTEIRO}
    />
  )
