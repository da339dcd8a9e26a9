/*
 * Measures how the work of producing a closed month's payslips grows with the amount of data, from
 * the stored lines to the printed page. Closings and lines are joined once, outside the returned
 * function; that function builds the payslips, serialises each one and renders them as a single
 * batch.
 */
import { medirCrescimento } from '@ferramentas/medidas/empresaGrande'
import type { Medir } from '@ferramentas/medidas/medida'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { comAsLinhas, type RegistroDe } from '../calculo/registrosDaFolha'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '../folhaFechada'
import { jsonCanonico } from './assinaturas'
import { contrachequesCongelados } from './contrachequesCongelados'
import { renderizarContracheques } from './papel/renderizar'

export const medir: Medir = () =>
  medirCrescimento('os contracheques de um mês fechado, das linhas ao papel', acervo => {
    const fechamentos = comAsLinhas(
      acervo<CabecalhoDaFolha>(FOLHA_COM_LINHAS.colecao),
      acervo<RegistroDe['linhasDoMes']>(FOLHA_COM_LINHAS.linhas),
    )
    // The month is taken from the first closing, so the collection must hold at least one.
    const mes = {
      fechamentos,
      competencia: fechamentos[0]!.competencia,
      fichas: acervo<Funcionario>('funcionarios'),
      empresas: acervo<Empresa>('empresas'),
      rubricas: acervo<RubricaDaEmpresa>('esocial_tabelas'),
    }
    return () => {
      const docs = contrachequesCongelados(mes).itens.map(({ contracheque }) => contracheque)
      return [docs.map(jsonCanonico), renderizarContracheques('lote-do-posto', docs)]
    }
  })
