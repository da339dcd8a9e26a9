import { CAMPO_ID } from '@nuvem/comum/consulta'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Funcionario } from '@/cadastro/tipos'
import { ehMes } from '@/data/calendario/dias'
import type { TransferenciaEntreEmpresas } from '@/esocial/pessoas/transferencia/transferencia'
import { alcancaEmpresa, estaAoAlcance } from '@/sessao/permissoes/limites'
import { noContratoDoMes } from '../../contrato/noContratoDoMes'
import { cuidaDaFolha } from '../../direitos'
import type { FichaDoContracheque } from '../contrachequeDoMes'

/** `empresaId` é a que lhe pagou o mês. */
export type FichaDeQuemMudou = FichaDoContracheque & Pick<Funcionario, 'id' | 'empresaId'>

/**
 * Quem só cuida de uma empresa já não lê a ficha de quem se transferiu dela, e o contracheque que ela lhe pagou ainda é dela:
 * vai só o que esse papel diz da pessoa.
 */
export default funcao({
  entrada: z.object({ competencia: z.string().refine(ehMes) }),
  quem: cuidaDaFolha,
  async executar({ competencia }, { banco, ator }): Promise<FichaDeQuemMudou[]> {
    const raiz = `orgs/${ator.orgId}`
    const transferencias = await banco.buscar<TransferenciaEntreEmpresas>(`${raiz}/esocial_transferencias`, {
      filtros: [['situacao', '==', 'feita']],
    })
    const ids = new Set(
      transferencias.flatMap(uma => (alcancaEmpresa(ator, uma.empresaOrigemId) ? uma.funcionarioId : [])),
    )
    if (!ids.size) return []
    const fichas = await banco.buscar<Funcionario>(`${raiz}/funcionarios`, { filtros: [[CAMPO_ID, 'in', [...ids]]] })
    return fichas
      .filter(({ id, ...dados }) => !estaAoAlcance('funcionarios', ator, { id, dados }))
      .map(ficha => noContratoDoMes(ficha, competencia))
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
