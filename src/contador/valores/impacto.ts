/*
 * Works out what publishing or undoing a set of values would do, for the preview shown beforehand.
 * The values before and after are resolved for today and compared record by record, which gives
 * the counts and examples per scope. The summary adds what today's comparison does not show: past
 * months rewritten, contracts not reached, and withholdings left from another regime. Nothing is
 * written; the caller supplies both sides of the exchange already chained.
 */
import type { Dia } from '@/data/calendario/dias'
import { mesBr, quantidadeComNome } from '@/data/calendario/textos'
import { CHAVE_DO_REGIME } from '@/data/contador/mapeamentos'
import type { ValorDoContador } from '@/data/contador/valorDoContador'
import { ehHerdado, escoposEmJogo, valoresDoDia } from '@/data/contador/vigencia'
import { compararTexto } from '@/data/texto/basico'
import {
  camposDoRegistro,
  dadosDoCampo,
  estaEmAberto,
  nomeDoRegistro,
  type RegistroNoAlcance,
} from '../trava/camposDoRegistro'
import { CAMPOS_COM_MESES, mesesPorRefazer } from '../trava/mesesDaEmpresa'
import { lerCampo } from '../trava/traducoes'
import { chaveSegueALei, secaoDaChave } from './chaves'
import { CAMPO_APAGADO, type ImpactoNoAlcance, type PreviaDeImpacto } from './tipos'

const EXEMPLOS = 2
const NOMES_A_VISTA = 3

/**
 * `depois` must already include `novos` with the ends of earlier values adjusted, because the
 * functions here resolve dates from it and do not chain again.
 */
export interface TrocaDeValores {
  antes: readonly ValorDoContador[]
  depois: readonly ValorDoContador[]
  /** Os que o lote publica. */
  novos: readonly ValorDoContador[]
  /** Os que o pedido de desfazer tira. */
  desfeitos: readonly ValorDoContador[]
}

/** O que a empresa guarda por mês também muda nos que passaram. */
function mesesQuePassaram(
  { depois, novos, desfeitos }: TrocaDeValores,
  alvos: readonly RegistroNoAlcance[],
  hoje: Dia,
): string {
  // The values are picked from `depois` by id, so they carry the dates they have after chaining.
  const ids = new Set([...novos, ...desfeitos].map(({ id }) => id))
  const mudaram = depois.filter(({ id }) => ids.has(id))
  // Earliest month to be redone among the companies. Text in the form '2026-01' sorts in calendar
  // order, so the first after sorting is the oldest.
  const [mes] = alvos
    .filter(({ alcance }) => alcance === 'empresas')
    .flatMap(({ registro }) =>
      CAMPOS_COM_MESES.flatMap(
        campo => mesesPorRefazer(registro, campo, depois, mudaram, hoje)[0]?.desde.slice(0, 7) ?? [],
      ),
    )
    .sort()
  // Mentioned just when the month is before the current one, as the current month is already part
  // of "hoje".
  return mes && mes < hoje.slice(0, 7) ? `; na empresa, muda também o que valia desde ${mesBr(mes)}` : ''
}

/** O dia em que o valor conta pela primeira vez, para quem o publica hoje. */
const primeiroDia = ({ vigencia }: ValorDoContador, hoje: Dia): Dia => (vigencia.inicio > hoje ? vigencia.inicio : hoje)

/** Os contratos que herdaram outra coisa: o que é deles vem antes do que se decide para todos. */
function aQuemNaoChega({ depois, novos }: TrocaDeValores, alvos: readonly RegistroNoAlcance[], hoje: Dia): string {
  const contratos = alvos.filter(({ alcance, registro }) => alcance === 'contratos' && estaEmAberto(alcance, registro))
  // A value set on a contract reaches it by definition, and an inherited one is not a decision to
  // be announced.
  const decididos = novos.filter(um => um.escopo.tipo !== 'contrato' && !ehHerdado(um))
  const ficam = decididos.flatMap(decidido => {
    // Resolved on the day the decision first counts, so one starting in April is judged against
    // what the contracts hold in April.
    const valorDe = valoresDoDia(depois, primeiroDia(decidido, hoje))
    return contratos.filter(({ empresaId, registro }) => {
      const servicoId = lerCampo(registro, 'fiscal.servicoId') as string | null
      const proprio = valorDe(decidido.chave, escoposEmJogo(empresaId, servicoId, registro.id))
      // A contract is named when its own inherited value differs from the decision and, without
      // the contract's scope, the decision is what it would receive. That last test leaves out
      // contracts already served by another value, such as one set for their service.
      return (
        proprio?.escopo.tipo === 'contrato' &&
        ehHerdado(proprio) &&
        proprio.valor !== decidido.valor &&
        valorDe(decidido.chave, escoposEmJogo(empresaId, servicoId))?.id === decidido.id
      )
    })
  })
  // The same contract may be missed by several decisions; the set makes its name appear once.
  const nomes = [...new Set(ficam.map(nomeDoRegistro))].sort(compararTexto)
  // Five names leave 2 over: three are shown, followed by "… e mais 2".
  const resto = nomes.length - NOMES_A_VISTA
  const aVista = nomes.slice(0, NOMES_A_VISTA).join(', ') + (resto > 0 ? ` … e mais ${resto}` : '')
  return aVista && `Não chega ao que já se herdou e ninguém conferiu: ${aVista}.`
}

/** O que se decidiu das retenções sob um regime continua a valer sob o outro. */
function retencoesDoOutroRegime({ antes, depois, novos, desfeitos }: TrocaDeValores, hoje: Dia): string {
  // Looks at the scope of the regime value itself, so each side is compared for the same company.
  const regimeNoDia = (valores: readonly ValorDoContador[], dia: Dia, { escopo }: ValorDoContador) =>
    valoresDoDia(valores, dia)(CHAVE_DO_REGIME, [escopo])?.valor
  const [desde] = [...novos, ...desfeitos]
    .filter(({ chave }) => chave === CHAVE_DO_REGIME)
    .flatMap(um => {
      const dia = primeiroDia(um, hoje)
      // With no regime before, or with the same one after, there is no change to warn about.
      const era = regimeNoDia(antes, dia, um)
      return era && era !== regimeNoDia(depois, dia, um) ? dia : []
    })
  if (!desde) return ''
  // Withholdings published together with the regime were chosen for it, so they need no checking.
  const daqui = new Set(novos.map(({ id }) => id))
  // Counts decided withholdings still valid on the day of the change. A null end is treated as
  // reaching that day: with `desde` at 2026-04-01, an end on 2026-03-31 is out.
  const ficam = depois.filter(
    um =>
      um.situacao === 'publicado' &&
      secaoDaChave(um.chave) === 'retencoes' &&
      !ehHerdado(um) &&
      !daqui.has(um.id) &&
      (um.vigencia.fim ?? desde) >= desde,
  ).length
  return ficam
    ? `O que já se publicou das retenções não muda com o regime: confira ${quantidadeComNome(ficam, 'valor', 'valores')} em Retenções e em Contratos.`
    : ''
}

export function impactoDaTroca(
  troca: TrocaDeValores,
  alvos: readonly RegistroNoAlcance[],
  hoje: Dia,
): Pick<PreviaDeImpacto, 'resumo' | 'porAlcance' | 'futuras'> {
  const { antes, depois, novos } = troca
  const valiam = valoresDoDia(antes, hoje)
  const valerao = valoresDoDia(depois, hoje)
  const porAlcance: Record<string, ImpactoNoAlcance> = {}
  for (const alvo of alvos) {
    const { alcance, registro } = alvo
    const eram = camposDoRegistro(alvo, valiam)
    // Fields are paired by position, so `camposDoRegistro` has to list them in the same order for
    // both sets of values. A field counts as touched when another value came into force, judged by
    // id and not by content.
    const tocados = camposDoRegistro(alvo, valerao).filter(({ vigente }, i) => vigente?.id !== eram[i]?.vigente?.id)
    // A null value is a choice still to be made, except for keys where empty means following the
    // law; those go on as ordinary changes.
    const aEscolher = tocados.filter(
      ({ vigente, entrada }) => vigente?.valor === null && !chaveSegueALei(entrada.chave),
    )
    const mudancas = tocados
      .filter(campo => !aEscolher.includes(campo))
      .flatMap(campo => Object.entries(dadosDoCampo(registro, campo)))
      .map(([campo, novo]) => ({ campo, antes: lerCampo(registro, campo), depois: novo ?? CAMPO_APAGADO }))
    // Creates no entry for a scope where nothing is touched.
    if (!mudancas.length && !aEscolher.length) continue
    porAlcance[alcance] ??= { mudam: 0, naoMudam: 0, pendencias: 0, amostra: false, exemplos: [] }
    const impacto = porAlcance[alcance]
    // A closed record is counted as not changing before anything else is considered, and one
    // choice to be made puts an open record among the pending. The increment happens after the
    // comparison, so the first two changes become examples and the third is merely counted.
    if (!estaEmAberto(alcance, registro)) impacto.naoMudam++
    else if (aEscolher.length) impacto.pendencias++
    else if (impacto.mudam++ < EXEMPLOS)
      impacto.exemplos.push({ docId: String(registro.numero ?? registro.nome ?? registro.id), mudancas })
  }
  const mudam = Object.values(porAlcance).reduce((soma, impacto) => soma + impacto.mudam, 0)
  // Keyed by name and day, so the same key published for several scopes on one day appears once.
  const futuras = novos
    .filter(({ vigencia }) => vigencia.inicio > hoje)
    .map(({ chave, vigencia }) => [`${chave} ${vigencia.inicio}`, { chave, chegaEm: vigencia.inicio }] as const)
  const hojeMuda = mudam
    ? `${quantidadeComNome(mudam, 'registro muda', 'registros mudam')} hoje`
    : 'nenhum cadastro muda hoje'
  const resumo = [
    `${hojeMuda}${mesesQuePassaram(troca, alvos, hoje)}. Faturas já emitidas ficam como estão.`,
    aQuemNaoChega(troca, alvos, hoje),
    retencoesDoOutroRegime(troca, hoje),
  ]
  // Empty warnings are dropped before joining, which avoids stray spaces when there is nothing to
  // say.
  return {
    resumo: resumo.filter(Boolean).join(' '),
    porAlcance,
    futuras: [...new Map(futuras).values()],
  }
}
