import { noContratoDaSaida } from '@/afastamentos/rescisao/noContratoDaSaida'
import type { Rescisao } from '@/afastamentos/rescisao/rescisaoConfirmada'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { naoEhFreelancer } from '@/cadastro/vinculo'
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto } from '@/data/texto/basico'
import { diaEmQueFoiCriada } from '@/escalas/jornada/lotacao'
import { lotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao } from '@/escalas/tipos'
import { emAvos } from '@/folha/contrato/avosDoMes'
import {
  contratoNaData,
  type MudancaLida,
  mudancasDoCampo,
  mudancasOrdenadas,
  valeDesde,
} from '@/folha/contrato/vigenciaContratual'
import type { Instrumento, VersaoDoInstrumento } from '../../instrumentos'
import type { Cadastros } from '../cadastros'
import { calculadoraDoReajuste } from './linhasDoReajuste'

export interface DiferencaDeQuemSaiu {
  id: string
  nome: string
  saiuEm: Dia
  /** Por mês de trabalho na vigência. */
  diferencaCentavos: number
  /** O último dia com o salário a reajustar, quando ele mudou antes da saída. */
  ate?: Dia
  /** O fim do aviso indenizado, que conta como tempo de serviço. */
  avisoAte?: Dia
  /** De quem saiu antes da vigência: os dias do aviso que caem nela, e a diferença deles. */
  soNoAviso?: { dias: number; centavos: number }
}

interface RegistrosDeQuemSaiu {
  lotacoes: ReadonlyMap<string, readonly Lotacao[]>
  /** Os desligamentos confirmados. */
  confirmadas: readonly Rescisao[]
}

const desde = (mudanca: MudancaLida): Dia => valeDesde(mudanca, 'salarioCentavos')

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
  { lotacoes, confirmadas }: RegistrosDeQuemSaiu,
  instrumento: Instrumento,
  versao: VersaoDoInstrumento,
): DiferencaDeQuemSaiu[] {
  const { pessoas, hoje } = cadastros
  const { vigenteDe } = versao
  if (vigenteDe > hoje) return []
  const rescisoes = mapaPorId(confirmadas)
  return pessoas
    .flatMap(ficha => contratosDe(ficha, lotacoes.get(ficha.id) ?? []))
    .flatMap(({ ficha, dela }) => {
      const { id, nome, desligamentoEm: saiuEm = '', rescisaoId = '' } = ficha
      if (!saiuEm || saiuEm >= hoje || !naoEhFreelancer(ficha) || estaAtivaEm(ficha, hoje)) return []
      const rescisao = rescisoes.get(rescisaoId)
      const avisoAte = (rescisao?.origemRetificada ?? rescisao?.origem)?.dataProjetada
      const desligamentoEm = avisoAte || saiuEm
      if (desligamentoEm < vigenteDe) return []
      const mudancas = mudancasDoCampo(ficha, 'salarioCentavos').filter(mudanca => desde(mudanca) >= vigenteDe)
      const [mudou] = mudancas
      if (mudancas.some(({ motivo }) => motivo === 'dissidio') || (mudou && desde(mudou) === vigenteDe)) return []
      const lotacao = lotacaoNoPeriodo(dela, ficha, { de: saiuEm, ate: saiuEm })
      const saiuAntes = saiuEm < vigenteDe
      const naSaida = {
        ...cadastros,
        hoje: saiuAntes ? vigenteDe : saiuEm,
        lotacoes: new Map(lotacao && [[id, lotacao]]),
      }
      const noInicio = mudou ? contratoNaData(ficha, vigenteDe) : ficha
      const linha = calculadoraDoReajuste(naSaida, instrumento, versao)({ ...noInicio, desligamentoEm })
      if (linha?.situacao !== 'entra') return []
      const diferencaCentavos = linha.novoCentavos - linha.atualCentavos
      const dias = (diasEntre(vigenteDe, desligamentoEm) ?? 0) + 1
      return {
        id,
        nome,
        saiuEm,
        diferencaCentavos,
        ...(mudou && { ate: somarDias(desde(mudou), -1) }),
        ...(avisoAte && { avisoAte }),
        ...(saiuAntes && { soNoAviso: { dias, centavos: emAvos(diferencaCentavos, dias) } }),
      }
    })
    .sort((a, b) => compararTexto(a.nome, b.nome))
}
