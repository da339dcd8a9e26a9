import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import {
  competenciaDoDecimo,
  DECIMO_COM_LINHAS,
  type DecimoFechado,
  PARCELAS_DO_DECIMO,
  parcelasFechadas,
} from '@/afastamentos/decimo/decimoFechado'
import type { Funcionario } from '@/cadastro/tipos'
import { ehMes } from '@/data/calendario/dias'
import type { TransferenciaEntreEmpresas } from '@/esocial/pessoas/transferencia/transferencia'
import { alcancaEmpresa, estaAoAlcance } from '@/sessao/permissoes/limites'
import { comAsLinhasLidas, type RegistroDe } from '../../calculo/registrosDaFolha'
import { noContratoDoMes } from '../../contrato/noContratoDoMes'
import { cuidaDaFolha } from '../../direitos'
import type { FichaDoContracheque } from '../contrachequeDoMes'

/** `empresaId` é a que a pagou. */
export type FichaDeQuemMudou = FichaDoContracheque & Pick<Funcionario, 'id' | 'empresaId'>

const entrada = z.union([
  z.object({ competencia: z.string().refine(ehMes) }),
  z.object({ ano: z.number().int(), parcela: z.enum(PARCELAS_DO_DECIMO) }),
])

/** A ficha no mês que se pagou, com a empresa que o pagou. */
type NoPagamento = (ficha: Funcionario) => Funcionario | null

/** O 13º paga-se a meio do mês: quem se transferiu depois já conta esse mês na outra empresa. */
async function noDecimo(
  banco: Banco,
  raiz: string,
  { ano, parcela }: Pick<DecimoFechado, 'ano' | 'parcela'>,
  pessoas: string[],
): Promise<NoPagamento> {
  const [decimos, linhas] = await Promise.all([
    banco.buscar<RegistroDe['decimos']>(`${raiz}/${DECIMO_COM_LINHAS.colecao}`, { filtros: [['ano', '==', ano]] }),
    banco.buscar<RegistroDe['linhasDoDecimo']>(`${raiz}/${DECIMO_COM_LINHAS.linhas}`, {
      filtros: [
        ['funcionarioId', 'in', pessoas],
        ['ano', '==', ano],
      ],
    }),
  ])
  const pagos = new Map(
    parcelasFechadas(comAsLinhasLidas(decimos, linhas), ano, parcela).flatMap(decimo =>
      decimo.linhas.map(({ funcionarioId }) => [funcionarioId, decimo] as const),
    ),
  )
  return ficha => {
    const decimo = pagos.get(ficha.id)
    return decimo ? { ...noContratoDoMes(ficha, competenciaDoDecimo(decimo)), empresaId: decimo.empresaId } : null
  }
}

/**
 * Quem só cuida de uma empresa já não lê a ficha de quem se transferiu dela, e o contracheque que ela lhe pagou ainda é dela:
 * vai só o que esse papel diz da pessoa.
 */
export default funcao({
  entrada,
  quem: cuidaDaFolha,
  async executar(pedido, { banco, ator }): Promise<FichaDeQuemMudou[]> {
    const raiz = `orgs/${ator.orgId}`
    const transferencias = await banco.buscar<TransferenciaEntreEmpresas>(`${raiz}/esocial_transferencias`, {
      filtros: [['situacao', '==', 'feita']],
    })
    const ids = [
      ...new Set(transferencias.flatMap(uma => (alcancaEmpresa(ator, uma.empresaOrigemId) ? uma.funcionarioId : []))),
    ]
    if (!ids.length) return []
    const noPagamento: NoPagamento =
      'ano' in pedido ? await noDecimo(banco, raiz, pedido, ids) : ficha => noContratoDoMes(ficha, pedido.competencia)
    const fichas = await banco.buscar<Funcionario>(`${raiz}/funcionarios`, { filtros: [[CAMPO_ID, 'in', ids]] })
    return fichas
      .filter(({ id, ...dados }) => !estaAoAlcance('funcionarios', ator, { id, dados }))
      .flatMap(ficha => noPagamento(ficha) ?? [])
      .filter(({ empresaId }) => !!empresaId && alcancaEmpresa(ator, empresaId))
      .map(({ id, empresaId, nome, matricula = '', cargo = '', admissao = '', cpf = '' }) => ({
        id,
        empresaId,
        nome,
        matricula,
        cargo,
        admissao,
        cpf,
      }))
  },
})
