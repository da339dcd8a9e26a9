import { formatarCentavos } from '@/data/texto/dinheiro'
import type { ResultadoDaFolha } from '@/folha/calculo/tipos'
import type { ConferenciaComOGoverno, ParteDaConferencia, TotaisDoMes, ValoresDasGuias } from './competencia'

export interface GuiasDoMes {
  guias: ValoresDasGuias
  totais: TotaisDoMes | null
  comparacao: { previdencia: string | null; fgts: string | null }
}

type FolhaDoMes = { linhas: readonly { r: ResultadoDaFolha }[] }

function totaisDaFolha({ linhas }: FolhaDoMes): TotaisDoMes {
  const soma = (valor: (r: ResultadoDaFolha) => number) => linhas.reduce((total, { r }) => total + valor(r), 0)
  return {
    trabalhadores: linhas.length,
    // O que o recibo de férias já reteve também se recolhe na guia deste mês.
    inssSegurados: soma(r => r.ferias?.inssDoMesCentavos ?? r.inss),
    salarioFamilia: soma(r => r.salarioFamilia),
    inssPatronal: soma(r => r.inssPatronal),
    fgts: soma(r => r.fgts),
    patronalEstimado: linhas.some(({ r }) => r.inssPatronalEstimado),
  }
}

function estimarGuias(totais: TotaisDoMes): ValoresDasGuias {
  const previdenciaCentavos = totais.inssSegurados + totais.inssPatronal
  const deducoesCentavos = totais.salarioFamilia
  const totalCentavos = previdenciaCentavos - deducoesCentavos
  return {
    origem: 'folha',
    dctfweb: { previdenciaCentavos, deducoesCentavos, irrfCentavos: null, totalCentavos },
    fgtsCentavos: totais.fgts,
    avisos: [
      'Estimativa pela folha: o valor oficial é o que o governo devolve depois do fechamento (S-5011/S-5013).',
      ...(totais.patronalEstimado ? ['O INSS patronal da folha está ESTIMADO (ficha da empresa incompleta).'] : []),
    ],
  }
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

/** As guias que o governo calculou; antes disso, a estimativa pela folha fechada. */
export function guiasDoMes(dados: {
  conferencia?: ConferenciaComOGoverno
  folhaDoMes: FolhaDoMes | null
}): GuiasDoMes | null {
  const { conferencia, folhaDoMes } = dados
  const totais = conferencia?.totais ?? (folhaDoMes && totaisDaFolha(folhaDoMes))
  const guias = conferencia?.guias ?? (totais && estimarGuias(totais))
  if (!guias) return null
  if (guias.origem !== 'governo') return { guias, totais, comparacao: { previdencia: null, fgts: null } }
  const inss = totais ? totais.inssSegurados + totais.inssPatronal : undefined
  const { empresa } = conferencia ?? {}
  const comparacao = {
    previdencia: comparar(empresa, 'previdencia_total', inss, 'INSS dos empregados + patronal pela ficha da empresa'),
    fgts: comparar(empresa, 'fgts', totais?.fgts, 'FGTS da folha'),
  }
  return { guias, totais, comparacao }
}
