/*
 * Decides how a client's answer meets the records already in the system: which stored record it
 * corresponds to, what a new one contains when none does, and what history goes along with a
 * change. The table by collection covers the first two, passing companies, clients and posts
 * through the functions of their own forms. The functions at the end supply the default lists and
 * the dated history. Stored records come in as arguments and results go back as plain objects, so
 * the caller does the saving.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { procurarCargo } from '@/cadastro/cargos'
import { acrescentarAoHistoricoDosCargos, mudancasDosCargos } from '@/cadastro/cargos/salariosDosCargos'
import { abrirClienteParaEditar, clienteParaGravar } from '@/cadastro/clientes/formularioDoCliente'
import type { AutorDaMudanca } from '@/cadastro/contrato/registrarMudanca'
import { abrirEmpresaParaEditar, empresaParaGravar } from '@/cadastro/empresas/formularioDaEmpresa'
import { comAMudancaDatada } from '@/cadastro/importacao/comAMudancaDatada'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { quemEntra } from '@/cadastro/quemEntra'
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import type { Sindicato } from '@/convencoes/instrumentos'
import type { Dia } from '@/data/calendario/dias'
import { documentoJaExistente, type RegistroComNome } from '@/data/chaves/repetidos'
import { soDigitos } from '@/data/texto/basico'
import { abrirPosto, postoParaGravar } from '@/escalas/postos/formularioDoPosto'
import type { Posto } from '@/escalas/tipos'
import { type Campos, mesmoValor } from './comparar'

export type RegistroGuardado = RegistroComNome & Campos

interface AoCriar {
  cargos: ParametrosDoDp['cargos']
  hoje: Dia
  em: string
}

interface Cadastro {
  /** O registro que já é o que se respondeu. */
  achar: (dados: Campos, guardados: readonly RegistroGuardado[]) => RegistroGuardado | undefined
  /** O registro novo como a tela da sala o gravaria, com o que ela põe por conta própria. */
  completar: (dados: Campos, aoCriar: AoCriar) => Campos
  /**
   * Given only where the id has to follow from the data, as with `sindicatos`.
   */
  id?: (dados: Campos) => string
}

const peloDocumento = (colecao: string, dados: Campos, guardados: readonly RegistroGuardado[]) =>
  documentoJaExistente(colecao, dados, guardados)?.existente

/** Uma planilha importada cria a empresa só com o nome: é ela que ganha o CNPJ, e não uma segunda. */
const peloDocumentoOuNome =
  (colecao: string): Cadastro['achar'] =>
  (dados, guardados) =>
    peloDocumento(colecao, dados, guardados) ??
    guardados.find(({ nome, cnpj }) => !cnpj && !!nome && mesmoValor(nome, dados.nome))

export const CADASTROS: Readonly<Record<string, Cadastro>> = {
  empresas: {
    achar: peloDocumentoOuNome('empresas'),
    completar: dados => ({ ...empresaParaGravar(abrirEmpresaParaEditar(dados as Partial<Empresa>), null) }),
  },
  clientes: {
    achar: peloDocumentoOuNome('clientes'),
    // The e-mail is laid over the form's result, as an empty string when it was not answered, so a
    // client created here has the field either way.
    completar(dados) {
      const cliente = dados as Partial<Cliente>
      return { ...clienteParaGravar(abrirClienteParaEditar(cliente, null), true), email: cliente.email ?? '' }
    },
  },
  postos: {
    // The name is not enough, since two clients may each have a post called "Portaria".
    // `dados.clienteId` must already be the id of the stored client for this to match.
    achar: (dados, guardados) =>
      guardados.find(({ clienteId, nome }) => clienteId === dados.clienteId && mesmoValor(nome, dados.nome)),
    completar: dados => ({ ...postoParaGravar(abrirPosto(dados as Partial<Posto>), true) }),
  },
  funcionarios: {
    // Goes by the document alone, with no fallback to the name, because two people can share one.
    achar: (dados, guardados) => peloDocumento('funcionarios', dados, guardados),
    // Order matters in the spread: the answers override the defaults for someone joining, and the
    // registered name of the role overrides the way it was typed. A role that is not found leaves
    // the answer as it came.
    completar(dados, { cargos, hoje }) {
      const cargo = procurarCargo(cargos)(dados.cargo)
      return {
        rg: '',
        ...quemEntra({ cargo, pontoDesde: hoje }),
        ...dados,
        ...(cargo && { cargo: cargo.nome }),
      } satisfies Partial<Funcionario>
    },
  },
  sindicatos: {
    // With a CNPJ in the answer only digits are compared, so "11.222.333/0001-81" finds
    // "11222333000181"; without one, the type and the name must both agree.
    achar: (dados, guardados) =>
      guardados.find(({ cnpj, nome, tipo }) =>
        dados.cnpj ? soDigitos(cnpj) === soDigitos(dados.cnpj) : tipo === dados.tipo && mesmoValor(nome, dados.nome),
      ),
    // Derived from the CNPJ, so the same union yields the same id each time; without digits, a new
    // id is drawn.
    id: ({ cnpj }) => `sind_${soDigitos(cnpj) || novoId()}`,
    completar: (dados, { em }) => ({
      cnpj: '',
      categoriaDiferenciada: false,
      ...dados,
      origem: { como: 'manual', em } satisfies Sindicato['origem'],
    }),
  },
}

const DE_FABRICA: Campos = PARAMETROS_DO_DP_PADRAO

/** As listas do DP que valem enquanto ninguém as gravou. */
export const listaDeFabrica = (colecao: string, campo: string): Campos[] =>
  colecao === 'config' ? ((DE_FABRICA[campo] as Campos[] | undefined) ?? []) : []

const ORIGEM = 'Implantação'

/** O que muda junto com estes campos: a folha lê o salário e o cargo pelo histórico deles. */
export function comOHistorico(
  colecao: string,
  registro: Campos,
  mudancas: Campos,
  autor: AutorDaMudanca,
  hoje: Dia,
): Campos {
  // The helper receives the record as it stands before the change, so `registro` must not have
  // `mudancas` applied yet.
  if (colecao === 'funcionarios') {
    const ficha = registro as unknown as Funcionario
    return { ...comAMudancaDatada(ficha, mudancas, { motivo: ORIGEM, autor, hoje }) }
  }
  // In the settings only a change to `cargos` carries history; other changes are returned as they
  // came.
  if (colecao !== 'config' || !mudancas.cargos) return mudancas
  // Stored values are laid over the defaults, so in settings nobody has saved yet the new roles
  // are compared with the default ones and not with an undefined list.
  const { cargos, cargosHistorico } = { ...DE_FABRICA, ...registro } as unknown as ParametrosDoDp
  const carimbo = { origem: ORIGEM, por: autor.porNome ?? '', em: autor.em }
  const alteracoes = mudancasDosCargos(cargos, mudancas.cargos as ParametrosDoDp['cargos'], carimbo)
  return { ...mudancas, cargosHistorico: acrescentarAoHistoricoDosCargos(cargosHistorico, alteracoes) }
}
