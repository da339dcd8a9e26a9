import type { Funcionario } from '@/cadastro/tipos'
import { CATEGORIA_DA_FOLHA_SEM_POSTO, CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'
import {
  idDaContaDaRescisao,
  ORIGEM_DA_RESCISAO,
  PARTES_DO_LIQUIDO,
  type Rescisao,
  reparticaoDoLiquido,
  vencimentoDaRescisao,
} from '@/folha/rescisao/rescisaoConfirmada'
import { REGRAS_DOS_TIPOS_DE_DESLIGAMENTO } from '@/folha/rescisao/tiposDeDesligamento'

interface Pedido extends Pick<Rescisao, 'id' | 'termo' | 'origem'> {
  func: Pick<Funcionario, 'nome' | 'empresaId'>
  postoId?: string
}

/** As contas a pagar que somam o líquido, e o retrato delas que fica na rescisão. */
export function contasDoLiquido({ id, termo, origem: { calculo }, func, postoId }: Pedido) {
  const reparticao = reparticaoDoLiquido(termo.verbas, termo.liquidoCentavos)
  const daParte = {
    custo: {
      descricao: `Rescisão — ${func.nome}`,
      categoriaId: postoId ? CATEGORIAS_DA_PONTE.salario : CATEGORIA_DA_FOLHA_SEM_POSTO,
      valorCentavos: reparticao?.custoCentavos ?? termo.liquidoCentavos,
    },
    provisao: {
      descricao: `Rescisão — ${func.nome} (férias e 13º, uso da provisão)`,
      categoriaId: CATEGORIAS_DA_PONTE.provisoes,
      usoDaProvisao: true,
      valorCentavos: reparticao?.provisaoCentavos ?? 0,
    },
  }
  const comum = {
    origem: ORIGEM_DA_RESCISAO,
    // É pelo nome que a conciliação junta as duas no Pix de quem saiu.
    fornecedorNome: func.nome,
    dataCompetencia: calculo.desligamento,
    dataVencimento: vencimentoDaRescisao(calculo.desligamento, calculo.pagamentoEm).vencimento,
    ...(func.empresaId && { empresaId: func.empresaId }),
    ...(postoId && { postoId }),
    // Pago na conta de quem morreu, o acerto pode ter de se pagar outra vez.
    ...(calculo.motivo === 'morte-do-empregado' && {
      observacao: REGRAS_DOS_TIPOS_DE_DESLIGAMENTO[calculo.motivo].direito,
    }),
  }
  const partes = PARTES_DO_LIQUIDO.filter(parte => daParte[parte].valorCentavos > 0)
  return {
    despesas: partes.map(parte => ({ id: idDaContaDaRescisao(id, parte), campos: { ...comum, ...daParte[parte] } })),
    contas: Object.fromEntries(
      partes.map(parte => [parte, { id: idDaContaDaRescisao(id, parte), situacao: 'Pendente' }]),
    ) as Rescisao['contas'],
  }
}
