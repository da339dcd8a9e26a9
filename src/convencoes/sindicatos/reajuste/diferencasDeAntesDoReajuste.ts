import { contratoNaData, mudancasOrdenadas } from '@/cadastro/contrato/vigenciaContratual'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto } from '@/data/texto/basico'
import { diaEmQueFoiCriada } from '@/escalas/jornada/lotacao'
import { lotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import { type RiscoComNome, riscoComNome } from '@/escalas/postos/riscoDoPosto'
import type { Lotacao } from '@/escalas/tipos'
import { remuneracaoContratual } from '@/folha/adicionais/remuneracaoContratual'
import {
  aumentoPagoNoutroSistema,
  type FontesDoAumento,
  type MesesDoAumento,
} from '@/folha/fechamento/aumentoPagoNoutroSistema'
import { noContratoDaSaida } from '@/folha/rescisao/noContratoDaSaida'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { emAvos } from '@/folha/salario/avosDoMes'
import type { Instrumento, VersaoDoInstrumento } from '../../instrumentos'
import { type Cadastros, postoDaLotacao, quadroDeHoje } from '../cadastros'
import { comecoDoReajuste, type DegrauDoReajuste, degrausDoReajuste } from './degrausDoReajuste'
import { aumentosNaVigencia, calculadoraDoReajuste, mudancasComOReajuste, temDissidioDaFicha } from './linhasDoReajuste'

/** O que a versão manda pagar e o registro do reajuste não alcança. */
export interface DiferencaAMao {
  id: string
  nome: string
  /** Por mês de trabalho, do salário e da periculosidade. */
  diferencaCentavos: number
  /** Quando não é desde o começo. */
  de?: Dia
  /** Quando depois deixou de ser devida, ou passou a ser outra. */
  ate?: Dia
}

export interface DiferencaDeQuemSaiu extends DiferencaAMao {
  saiuEm: Dia
  /** O fim do aviso indenizado, que conta como tempo de serviço. */
  avisoAte?: Dia
  /** De quem saiu antes da vigência: os dias do aviso que caem nela, e a diferença deles. */
  soNoAviso?: { dias: number; centavos: number }
}

interface Riscos {
  riscos: ReadonlyMap<string, RiscoComNome>
  baseLegal: BaseParaCalculo
}

export interface ReajustePagoNoutroSistema extends MesesDoAumento {
  id: string
  nome: string
}

interface RegistrosDeQuemSaiu extends Riscos {
  /** Os desligamentos confirmados. */
  confirmadas: readonly Rescisao[]
}

/** Dois degraus seguidos com a mesma diferença são um só; `fim` é o dia em que outro salário tomou o lugar do último. */
function diferencasDosDegraus(
  cadastros: Cadastros,
  { riscos, baseLegal }: Riscos,
  degraus: readonly DegrauDoReajuste[],
  fim?: Dia,
): Omit<DiferencaAMao, 'id' | 'nome'>[] {
  function aMais({ desde, contrato, posto, salarioCentavos, devidoCentavos }: DegrauDoReajuste): number {
    if (!salarioCentavos || devidoCentavos <= salarioCentavos) return 0
    const risco = riscoComNome(posto?.id, riscos.get(posto?.id ?? ''), posto?.nome)
    const [era, deviaSer] = [salarioCentavos, devidoCentavos].map(
      centavos =>
        remuneracaoContratual({ ...contrato, salarioCentavos: centavos }, cadastros.config, risco, desde, baseLegal)
          .centavos,
    )
    return deviaSer! - era!
  }
  const trechos = degraus
    .map(degrau => ({ de: degrau.desde, diferencaCentavos: aMais(degrau) }))
    .filter(({ diferencaCentavos }, i, todos) => diferencaCentavos !== todos[i - 1]?.diferencaCentavos)
  return trechos.flatMap(({ de, diferencaCentavos }, i) => {
    const seguinte = trechos[i + 1]?.de ?? fim
    if (!diferencaCentavos) return []
    return { diferencaCentavos, ...(i > 0 && { de }), ...(seguinte && { ate: somarDias(seguinte, -1) }) }
  })
}

/**
 * De quem teve outro aumento, ou mudou de piso, de posto, de empresa ou de convenção, depois do começo da versão: o reajuste vale
 * desse dia em diante, e falta o que vem antes.
 */
export function diferencasDeAntesDoReajuste(
  cadastros: Cadastros,
  riscos: Riscos,
  instrumento: Instrumento,
  versao: VersaoDoInstrumento,
): DiferencaAMao[] {
  if (versao.vigenteDe > cadastros.hoje) return []
  const degrausDe = degrausDoReajuste(cadastros, instrumento, versao)
  return quadroDeHoje(cadastros)
    .filter(ficha => !temDissidioDaFicha(aumentosNaVigencia(ficha, versao), cadastros))
    .flatMap(ficha => {
      const degraus = degrausDe(ficha)
      const comeco = comecoDoReajuste(ficha, degraus)?.desde
      const antes = degraus.filter(({ desde }) => !comeco || desde < comeco)
      const { id, nome } = ficha
      return diferencasDosDegraus(cadastros, riscos, antes, comeco).map(diferenca => ({ id, nome, ...diferenca }))
    })
    .sort((a, b) => compararTexto(a.nome, b.nome))
}

/** Do reajuste que se vai registrar, ou já se registrou, a parte dos meses que outro sistema pagou: folha nenhuma a propõe. */
export function reajustesPagosNoutroSistema(
  cadastros: Cadastros,
  { riscos, baseLegal }: Riscos,
  pagoNoutroSistema: FontesDoAumento['pagoNoutroSistema'],
  instrumento: Instrumento,
  versao: VersaoDoInstrumento,
): ReajustePagoNoutroSistema[] {
  const { config: ajustes, hoje } = cadastros
  const calcular = calculadoraDoReajuste(cadastros, instrumento, versao)
  return quadroDeHoje(cadastros)
    .flatMap(ficha => {
      const linha = calcular(ficha)
      if (!linha) return []
      const mudancas = mudancasComOReajuste(ficha, linha, hoje)
      const fica = { ...ficha, vigenciasContratuais: mudancas }
      const reajustes = new Set(
        aumentosNaVigencia(fica, versao).flatMap(um => (um.motivo === 'dissidio' ? um.aPartirDe : [])),
      )
      // O outro sistema pagou o que então se sabia: o salário de antes, até ao dia em que o reajuste se registrou.
      const semEfeito = mudancas?.map(um => (reajustes.has(um.aPartirDe) ? { ...um, dtEf: null } : um))
      const era = { ...ficha, vigenciasContratuais: semEfeito }
      const riscoNoDia = (dia: Dia) => {
        const posto = postoDaLotacao(cadastros, ficha.id, dia)
        return riscoComNome(posto?.id, riscos.get(posto?.id ?? ''), posto?.nome)
      }
      const fontes = { pagoNoutroSistema, ajustes, riscoNoDia, baseLegal, hoje }
      const { id, nome } = ficha
      return aumentoPagoNoutroSistema(era, fica, versao.vigenteDe, fontes).map(meses => ({ id, nome, ...meses }))
    })
    .sort((a, b) => compararTexto(a.nome, b.nome))
}

/** De quem foi readmitido, também os contratos que acabaram, com o salário e os postos que tinham ao acabar. */
const contratosDe = (ficha: Funcionario, dela: readonly Lotacao[]) => [
  ...(ficha.contratosAnteriores ?? []).map(({ desligamentoEm }) => ({
    ficha: {
      ...contratoNaData(noContratoDaSaida(ficha, desligamentoEm), desligamentoEm),
      vigenciasContratuais: mudancasOrdenadas(ficha.vigenciasContratuais).filter(um => um.aPartirDe <= desligamentoEm),
    },
    dela: dela.filter(lotacao => diaEmQueFoiCriada(lotacao) <= desligamentoEm),
  })),
  { ficha, dela },
]

/** Quem trabalhou na vigência, ou nela teve dias de aviso, e saiu antes de o reajuste se registrar. */
export function diferencasDeQuemSaiu(
  cadastros: Cadastros,
  { confirmadas, ...riscos }: RegistrosDeQuemSaiu,
  instrumento: Instrumento,
  versao: VersaoDoInstrumento,
): DiferencaDeQuemSaiu[] {
  const { pessoas, hoje, todasAsLotacoes } = cadastros
  const { vigenteDe } = versao
  if (vigenteDe > hoje) return []
  const rescisoes = mapaPorId(confirmadas)
  return pessoas
    .flatMap(ficha => contratosDe(ficha, todasAsLotacoes.get(ficha.id) ?? []))
    .flatMap(({ ficha, dela }) => {
      const { id, nome, desligamentoEm: saiuEm = '', rescisaoId = '' } = ficha
      if (!saiuEm || saiuEm >= hoje || estaAtivaEm(ficha, hoje)) return []
      const rescisao = rescisoes.get(rescisaoId)
      const avisoAte = (rescisao?.origemRetificada ?? rescisao?.origem)?.dataProjetada
      const ultimoDia = avisoAte || saiuEm
      if (ultimoDia < vigenteDe) return []
      if (temDissidioDaFicha(aumentosNaVigencia(ficha, versao), cadastros)) return []
      const lotacao = lotacaoNoPeriodo(dela, ficha, { de: saiuEm, ate: saiuEm })
      const saiuAntes = saiuEm < vigenteDe
      const naSaida = {
        ...cadastros,
        hoje: saiuAntes ? vigenteDe : saiuEm,
        lotacoes: new Map(lotacao && [[id, lotacao]]),
        todasAsLotacoes: new Map([[id, dela]]),
      }
      const degraus = degrausDoReajuste(naSaida, instrumento, versao)(ficha)
      const dias = (diasEntre(vigenteDe, ultimoDia) ?? 0) + 1
      return diferencasDosDegraus(naSaida, riscos, degraus).map(diferenca => ({
        id,
        nome,
        saiuEm,
        ...diferenca,
        ...(avisoAte && { avisoAte }),
        ...(saiuAntes && { soNoAviso: { dias, centavos: emAvos(diferenca.diferencaCentavos, dias) } }),
      }))
    })
    .sort((a, b) => compararTexto(a.nome, b.nome))
}
