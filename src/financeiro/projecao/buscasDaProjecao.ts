import type { Filtro } from '@nuvem/comum/consulta'
import { type Dia, mesAnterior, type Periodo, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { DIAS_DO_SALARIO_MATERNIDADE } from '@/folha/salario/escalaZeradaSalario'
import type { PedidoDeTitulos } from '../periodo/buscasDoPeriodo'
import { janelaDosTributos } from './tributos/guiasDasEmpresas'

export const MESES_DE_ATRASOS = 12

/** As mesmas na tela e no aviso por e-mail. `desde` é o dia do saldo conhecido mais antigo. */
export function buscasDaProjecao({ de, ate }: Periodo, desde: Dia) {
  const atual = de.slice(0, 7)
  const ultimo = ate.slice(0, 7)
  const anterior = mesAnterior(atual)
  const [primeiraFatura] = [janelaDosTributos(anterior, ultimo).de, mesAnterior(atual, MESES_DE_ATRASOS)].sort()
  return {
    titulos: {
      de: [desde, `${anterior}-01`].sort()[0]!,
      ate: proximaCompetencia(ultimo),
      caixa: true,
      abertos: true,
    } satisfies PedidoDeTitulos,
    /** Para o imposto do trimestre e o atraso típico de cada cliente. */
    faturas: ['competencia', '>=', primeiraFatura!] satisfies Filtro,
    faturasDosEventos: { de: primeiraFatura!, ate: ultimo, soFaturas: true } satisfies PedidoDeTitulos,
    promessas: ['promessaPara', '>=', de] satisfies Filtro,
    /** Uma conta fixa lançada pode ter mudado de competência. */
    fixasLancadas: ['competenciaFixa', '>=', atual] satisfies Filtro,
    fechamentos: ['competencia', '>=', anterior] satisfies Filtro,
    mesesDaFolha: { de: anterior, ate: ultimo } satisfies Periodo,
    lancamentos: ['recorrente', '==', true] satisfies Filtro,
    ferias: ['fim', '>=', `${anterior}-01`] satisfies Filtro,
    /** As do ano tiram meses ao 13º. */
    zeradas: [
      'fimBusca',
      '>=',
      [somarDias(`${anterior}-01`, -DIAS_DO_SALARIO_MATERNIDADE), `${de.slice(0, 4)}-01-01`].sort()[0]!,
    ] satisfies Filtro,
  }
}
