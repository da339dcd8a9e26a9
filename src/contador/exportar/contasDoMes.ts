import { vigenteNoDia } from '@/data/base/linhas'
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { eChaveDeDePara } from '@/data/contador/dePara'
import type { ValorDoContador } from '@/data/contador/valorDoContador'
import { encadear, escoposEmJogo, valoresDoDia } from '@/data/contador/vigencia'
import { chaveDoDePara, type DeParaDaConta } from '../valores/dePara'
import type { LoteDeExportacao } from './tipos'

type ContaDe = (categoria: string) => string | undefined
type Publicado = Pick<ValorDoContador, 'chave' | 'publicadoPorUid'>

/** Cada escritório tem o seu plano: só contam as contas de quem atende a empresa agora. Sem nenhum responsável, as de todos. */
const deQuemSaoAsContas = (valores: readonly Publicado[], responsaveis: readonly string[]): string[] =>
  responsaveis.length
    ? [...responsaveis]
    : [...new Set(valores.flatMap(um => (eChaveDeDePara(um.chave) && um.publicadoPorUid) || []))]

/** As que valem hoje, e já não entram num mês que sai pela primeira vez. */
export function contasDeOutros(
  publicados: readonly ValorDoContador[],
  responsaveis: readonly string[],
  hoje: Dia,
): ValorDoContador[] {
  const contam = deQuemSaoAsContas(publicados, responsaveis)
  return publicados.filter(
    ({ chave, publicadoPorUid = '', vigencia }) =>
      eChaveDeDePara(chave) && !contam.includes(publicadoPorUid) && vigenteNoDia({ vigencia }, hoje),
  )
}

/** A conta que valia no fim do mês ou, se não havia nenhuma, a primeira que se fez depois: a mais nova mudaria o que já saiu. */
export function contasDoEscritorio(
  valores: readonly ValorDoContador[],
  empresaId: string,
  mes: Mes,
  hoje: Dia,
): ContaDe {
  const fimDoMes = ultimoDiaDoMes(mes)
  const depois = valores.map(({ vigencia }) => vigencia.inicio).filter(dia => dia > fimDoMes && dia <= hoje)
  const dias = [fimDoMes, ...[...new Set(depois)].sort()].map(dia => valoresDoDia(valores, dia))
  const escopos = escoposEmJogo(empresaId)
  return categoria => {
    const vigente = dias.map(valorDe => valorDe(chaveDoDePara(categoria), escopos)).find(Boolean)
    return (vigente?.valor as DeParaDaConta | null | undefined)?.conta_do_escritorio?.trim()
  }
}

interface Pedido {
  empresaId: string
  competencia: Mes
  hoje: Dia
  /** Todos os da empresa, também os que outros já substituíram. */
  valores: readonly ValorDoContador[]
  /** Os contadores responsáveis que atendem a empresa agora. */
  responsaveis: readonly string[]
  /** Os lotes deste mês. */
  anteriores: readonly Pick<LoteDeExportacao, 'numero' | 'contasDe'>[]
}

/**
 * Um mês que já saiu continua com as contas de quem o mandou, ou o lote seguinte estornaria tudo; só a categoria que eles
 * nunca tiveram vai na conta de quem atende agora.
 */
export function contasDoMes({ empresaId, competencia, hoje, valores, responsaveis, anteriores }: Pedido) {
  const contas = valores.filter(({ chave }) => eChaveDeDePara(chave))
  // Como se só eles tivessem publicado: a conta que outro pôs no lugar não encerra a deles.
  const contasDos = (uids: readonly string[]) =>
    contasDoEscritorio(
      encadear(contas.filter(({ publicadoPorUid = '' }) => uids.includes(publicadoPorUid))),
      empresaId,
      competencia,
      hoje,
    )
  const deAgora = deQuemSaoAsContas(contas, responsaveis)
  const [primeiro] = anteriores.toSorted((a, b) => a.numero - b.numero)
  const contasDe = primeiro?.contasDe ?? deAgora
  const [doMes, atuais] = [contasDos(contasDe), contasDos(deAgora)]
  return {
    contasDe,
    deOutroEscritorio: !!primeiro && !contasDe.some(uid => deAgora.includes(uid)),
    contaDe: (categoria: string) => doMes(categoria) || atuais(categoria),
  }
}
