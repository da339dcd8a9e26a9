import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import type { CamposLembrados, ValorAnterior } from '@nuvem/comum/anteriores'
import { iguais } from '@nuvem/comum/consulta'
import type { Dia } from '@/data/calendario/dias'
import { ALMOCO_AUTOMATICO_MIN } from '@/escalas/batidas/turnosDeBatidas'

/** Fichas antigas não dizem do vale-alimentação: o que ele era em cada mês é o que o vale-refeição era. */
export const SEGUE_O_VALE_REFEICAO = 'usaVR'

/** O que o governo tem de saber do contrato quando muda, e no dia em que muda. */
export const LEMBRADOS_DO_VINCULO = {
  vinculo: null,
  experienciaDias: null,
  experienciaProrrogacaoDias: null,
  'esocial.categoria': null,
  'esocial.aprendiz': null,
}

/** Quem não bate o almoço, e a entrada de quem a escala não diz: mudam as horas e os atrasos de cada dia. */
export const LEMBRADOS_DO_PONTO = {
  almocoAutomatico: false,
  almocoAutomaticoMin: ALMOCO_AUTOMATICO_MIN,
  horaEntrada: null,
}

/** O que a folha, o ponto, os benefícios e o governo leem da ficha como era num dia que passou. */
export const LEMBRADOS_DA_FICHA = {
  porDia: {
    ...LEMBRADOS_DO_VINCULO,
    ...LEMBRADOS_DO_PONTO,
    insalubridadePct: 0,
    adicionalPericulosidade: false,
    opcaoAdicional: null,
    trabalhoRemoto: null,
  },
  porMes: {
    usaVT: false,
    usaVR: false,
    usaVA: SEGUE_O_VALE_REFEICAO,
    'valeTransporte.trechos': false,
    'valeTransporte.diasMesOverride': false,
    beneficioExcecao: null,
    descontoDoDiaDaPessoa: null,
    dependentesIrrf: null,
    pensaoAlimenticiaCentavos: 0,
    adiantamentoQuinzenalPct: 0,
    descontosRecorrentes: null,
  },
  porPartes: { descontosRecorrentes: 'id' },
} satisfies CamposLembrados

/** Ganham-se ou perdem-se com a função: a mudança do contrato que se desfaz, ou vale de outro dia, leva-os consigo. */
export const ADICIONAIS_DA_FUNCAO = [
  'adicionalPericulosidade',
  'insalubridadePct',
  'opcaoAdicional',
] as const satisfies readonly (keyof typeof LEMBRADOS_DA_FICHA.porDia)[]

/** A página já não o deixa dizer. De quem ainda vai ser admitido, o vínculo corrige-se no dia em que começa. */
export function vinculoSoMudaAteHoje({ antes, depois }: MudancaDeDocumento, hoje: Dia): boolean {
  const passadoEm = (dados: typeof depois) => (dados?.anteriores ?? []) as ValorAnterior[]
  const admissao = String(depois?.admissao ?? '')
  return passadoEm(depois)
    .filter(({ campo, ate }) => campo in LEMBRADOS_DO_VINCULO && ate >= hoje && ate >= admissao)
    .every(porVir => passadoEm(antes).some(ja => iguais(ja, porVir)))
}
