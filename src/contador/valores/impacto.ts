import type { Dia } from '@/data/calendario/dias'
import { mesBr, quantidadeComNome } from '@/data/calendario/textos'
import type { ValorDoContador } from '@/data/contador/valorDoContador'
import { valoresDoDia } from '@/data/contador/vigencia'
import { camposDoRegistro, dadosDoCampo, estaEmAberto, type RegistroNoAlcance } from '../trava/camposDoRegistro'
import { CAMPOS_COM_MESES, mesesPorRefazer } from '../trava/mesesDaEmpresa'
import { lerCampo } from '../trava/traducoes'
import { chaveSegueALei } from './chaves'
import { CAMPO_APAGADO, type ImpactoNoAlcance, type PreviaDeImpacto } from './tipos'

const EXEMPLOS = 2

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
  const ids = new Set([...novos, ...desfeitos].map(({ id }) => id))
  const mudaram = depois.filter(({ id }) => ids.has(id))
  const [mes] = alvos
    .filter(({ alcance }) => alcance === 'empresas')
    .flatMap(({ registro }) =>
      CAMPOS_COM_MESES.flatMap(
        campo => mesesPorRefazer(registro, campo, depois, mudaram, hoje)[0]?.desde.slice(0, 7) ?? [],
      ),
    )
    .sort()
  return mes && mes < hoje.slice(0, 7) ? `; na empresa, muda também o que valia desde ${mesBr(mes)}` : ''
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
    const tocados = camposDoRegistro(alvo, valerao).filter(({ vigente }, i) => vigente?.id !== eram[i]?.vigente?.id)
    const aEscolher = tocados.filter(
      ({ vigente, entrada }) => vigente?.valor === null && !chaveSegueALei(entrada.chave),
    )
    const mudancas = tocados
      .filter(campo => !aEscolher.includes(campo))
      .flatMap(campo => Object.entries(dadosDoCampo(registro, campo)))
      .map(([campo, novo]) => ({ campo, antes: lerCampo(registro, campo), depois: novo ?? CAMPO_APAGADO }))
    if (!mudancas.length && !aEscolher.length) continue
    porAlcance[alcance] ??= { mudam: 0, naoMudam: 0, pendencias: 0, amostra: false, exemplos: [] }
    const impacto = porAlcance[alcance]
    if (!estaEmAberto(alcance, registro)) impacto.naoMudam++
    else if (aEscolher.length) impacto.pendencias++
    else if (impacto.mudam++ < EXEMPLOS)
      impacto.exemplos.push({ docId: String(registro.numero ?? registro.nome ?? registro.id), mudancas })
  }
  const mudam = Object.values(porAlcance).reduce((soma, impacto) => soma + impacto.mudam, 0)
  const futuras = novos
    .filter(({ vigencia }) => vigencia.inicio > hoje)
    .map(({ chave, vigencia }) => [`${chave} ${vigencia.inicio}`, { chave, chegaEm: vigencia.inicio }] as const)
  const hojeMuda = mudam
    ? `${quantidadeComNome(mudam, 'registro muda', 'registros mudam')} hoje`
    : 'nenhum cadastro muda hoje'
  return {
    resumo: `${hojeMuda}${mesesQuePassaram(troca, alvos, hoje)}. Faturas já emitidas ficam como estão.`,
    porAlcance,
    futuras: [...new Map(futuras).values()],
  }
}
