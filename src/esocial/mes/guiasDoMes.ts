import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { FolhaFechada } from '@/folha/folhaFechada'
import type { ConferenciaComOGoverno, ParteDaConferencia, TotaisDoMes, ValoresDasGuias } from './competencia'
import { irrfPagoPorCpf } from './propostasDoS1210'
import { linhaDaConferencia, somarLinhasDaConferencia, valoresDasGuias } from './totaisDoMes'
import { vaiNoS1200 } from './vaiNoS1200'

export interface GuiasDoMes {
  guias: ValoresDasGuias
  totais: TotaisDoMes | null
  calculadoPor: 'servidor' | 'tela'
  comparacao: { previdencia: string | null; fgts: string | null }
}

interface DadosDasGuias {
  conferencia?: ConferenciaComOGoverno
  folhaDoMes: FolhaFechada | null
  folhaAnterior?: FolhaFechada | null
}

type Pessoas = ReadonlyMap<string, Funcionario>

function estimar({ folhaDoMes, folhaAnterior }: DadosDasGuias, pessoas: Pessoas | null, mesDoPagamento: Mes) {
  if (!folhaDoMes) return null
  const linhas = folhaDoMes.linhas.flatMap(linha => {
    const ficha = pessoas?.get(linha.funcionarioId)
    return ficha && !vaiNoS1200(ficha, mesDoPagamento).vai ? [] : linhaDaConferencia(linha, ficha?.cpf)
  })
  const totais = somarLinhasDaConferencia(linhas)
  const folhas = folhaAnterior ? [folhaAnterior, folhaDoMes] : [folhaDoMes]
  const irrfFolhaCentavos =
    pessoas && [...irrfPagoPorCpf({ mesDoPagamento, folhas, pessoas }).values()].reduce((soma, irrf) => soma + irrf, 0)
  return { totais, guias: valoresDasGuias({ folha: totais, irrfFolhaCentavos }) }
}

function comparar(empresa: ParteDaConferencia | undefined, item: string, daFolha: number | undefined, rotulo: string) {
  const diferenca = empresa?.diferencas.find(conferido => conferido.item === item)
  if (diferenca) {
    const { folhaCentavos, governoCentavos, diferencaCentavos, dentroDaTolerancia, causaProvavel = '' } = diferenca
    const [folha, governo, valor] = [folhaCentavos, governoCentavos, diferencaCentavos].map(formatarCentavos)
    const conclusao = dentroDaTolerancia
      ? `${valor} de arredondamento esperado.`
      : `diferença de ${valor}. ${causaProvavel}`
    return `Folha ${folha} × governo ${governo}: ${conclusao}`.trim()
  }
  if (daFolha === undefined) return null
  const valor = `${formatarCentavos(daFolha)} (${rotulo})`
  return empresa
    ? `Bateu com a folha: ${valor}.`
    : `Folha: ${valor} — o governo ainda não devolveu o total para comparar.`
}

/** As guias que o governo calculou; antes disso, a estimativa pela folha fechada. Sem as fichas, ela sai sem o IRRF. */
export function guiasDoMes(dados: DadosDasGuias, pessoas: Pessoas | null, mesDoPagamento: Mes): GuiasDoMes | null {
  const { conferencia } = dados
  const calculadoPor = conferencia?.guias ? 'servidor' : 'tela'
  const { guias, totais = null } = (conferencia?.guias ? conferencia : estimar(dados, pessoas, mesDoPagamento)) ?? {}
  if (!guias) return null
  if (guias.origem !== 'governo') return { guias, totais, calculadoPor, comparacao: { previdencia: null, fgts: null } }
  const inss = totais ? totais.inssSegurados + totais.inssPatronal : undefined
  const { empresa } = conferencia ?? {}
  const comparacao = {
    previdencia: comparar(empresa, 'previdencia_total', inss, 'INSS dos empregados + patronal pela ficha da empresa'),
    fgts: comparar(empresa, 'fgts', totais?.fgts, 'FGTS da folha'),
  }
  return { guias, totais, calculadoPor, comparacao }
}
