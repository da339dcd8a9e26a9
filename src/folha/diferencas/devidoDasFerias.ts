import type { Ferias } from '@/afastamentos/tipos'
import type { MudancaLida } from '@/cadastro/contrato/vigenciaContratual'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia, Mes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import type { ReciboDeFeriasDoMes } from '../calculo/tipos'
import { mediaAMais, tercoDe } from '../ferias/recibo'
import { emAvos } from '../salario/avosDoMes'
import { adicionaisDaLinha, aumentoPosterior, type LinhaComAdicionais } from './aumentoPosterior'

/**
 * O que um aumento ou um adicional registrados depois de pagas as férias, e que já valiam quando elas começaram, ou as horas que só
 * então chegaram, devem por uns dias delas. Os dias gozados, que são salário, estão na diferença de férias do próprio mês.
 * `remuneracaoEm` diz a de um dia, com um salário e os adicionais que hoje se lhe conhecem.
 */
const devidoPelos =
  (diasDe: (recibo: ReciboDeFeriasDoMes) => number) =>
  (
    ficha: Funcionario,
    linha: LinhaComAdicionais,
    competencia: Mes,
    ferias: readonly Ferias[] = [],
    remuneracaoEm?: (dia: Dia, salarioCentavos: number) => number,
  ): number => {
    const { r } = linha
    const { comRisco } = adicionaisDaLinha(linha, r.remuneracaoMensal)
    return somaDe(r.ferias?.recibos ?? [], recibo => {
      const { inicio, remuneracaoBaseCentavos: paga } = recibo
      const [feitoEm, dias] = [recibo.calculadoEm ?? recibo.pagoEm, diasDe(recibo)]
      if (!feitoEm || !dias || !inicio.startsWith(competencia)) return 0
      const { salarioCentavos } = recibo
      // Do mesmo dia, só o salário que o recibo leu diz qual veio antes.
      const depoisDePago = ({ em }: MudancaLida) => {
        const dia = diaNoFuso(em)
        return dia > feitoEm || (dia === feitoEm && !!salarioCentavos)
      }
      const { aMais } = aumentoPosterior(ficha, inicio, depoisDePago, salarioCentavos)
      // A linha paga guarda o recibo como era: as horas podem ter chegado depois dela, ou ter-se desconsiderado.
      const deAgora = ferias.find(({ id }) => id === recibo.feriasId)?.valores
      const { mediaDepoisCentavos = null } = deAgora ?? recibo
      const media = { ...(deAgora?.mediaDepoisCentavos ? deAgora : recibo), mediaDepoisCentavos }
      const comAdicionais = (salarioCentavos && remuneracaoEm?.(inicio, salarioCentavos + aMais)) || 0
      const fixo = Math.max(comRisco(aMais), paga ? comAdicionais - paga : 0)
      const porMes = fixo + mediaAMais({ ...media, remuneracaoBaseCentavos: paga }, (paga ?? 0) + fixo)
      const semOTerco = emAvos(porMes, dias)
      return semOTerco + tercoDe(semOTerco)
    })
  }

/** O recibo só guarda o que eles deram, com o terço; o dos dias vendidos está com o dos gozados. */
function diasEmDobro(recibo: ReciboDeFeriasDoMes): number {
  const { diasGozados, dobraCentavos = 0, feriasCentavos, tercoCentavos, abonoCentavos = 0 } = recibo
  if (!dobraCentavos) return 0
  return Math.round((diasGozados * dobraCentavos) / (feriasCentavos + tercoCentavos - tercoDe(abonoCentavos)))
}

export const abonoDevido = devidoPelos(({ diasAbono }) => diasAbono)
export const dobraDevida = devidoPelos(diasEmDobro)
