import {
  type Despesa,
  ehDaEquipeDosEventos,
  ORIGEM_DA_COMPLEMENTAR,
  ORIGEM_DA_PONTE,
  ORIGEM_DO_PEDIDO_DE_BENEFICIO,
} from '@/data/lancamentos/despesa'
import { CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'
import { ORIGEM_DA_RESCISAO } from '@/folha/rescisao/rescisaoConfirmada'
import { categoriaDaLinha, ehUsoDaProvisao } from '../plano/classificacao'

const ORIGENS = [ORIGEM_DA_PONTE, ORIGEM_DA_COMPLEMENTAR, ORIGEM_DA_RESCISAO]
const CATEGORIAS: readonly string[] = [CATEGORIAS_DA_PONTE.salario, CATEGORIAS_DA_PONTE.provisoes]

/** Salário, férias e rescisão, também os lançados à mão: o dia deles é o da lei, e não se negocia. */
export const despesaDaFolha = (despesa: Despesa): boolean =>
  ORIGENS.includes(despesa.origem ?? '') || ehUsoDaProvisao(despesa) || CATEGORIAS.includes(categoriaDaLinha(despesa))

/** O que o sistema lança sozinho, ou sai da provisão, não faz as vezes da folha do mês, mesmo na categoria dela. */
export const podeSerFolhaFeitaAMao = (despesa: Despesa): boolean =>
  despesa.status !== 'Cancelada' &&
  despesa.origem !== ORIGEM_DO_PEDIDO_DE_BENEFICIO &&
  !ehDaEquipeDosEventos(despesa) &&
  !ORIGENS.includes(despesa.origem ?? '') &&
  !ehUsoDaProvisao(despesa)

/** A folha não lança conta das férias nem do 13º, mas alguém pode tê-los lançado antes de os pagar. */
export const provisaoUsadaAMao = (despesa: Despesa): boolean =>
  !despesa.origem &&
  despesa.status !== 'Cancelada' &&
  (ehUsoDaProvisao(despesa) || categoriaDaLinha(despesa) === CATEGORIAS_DA_PONTE.provisoes)
