import { hoje } from '@/data/calendario/fuso'
import { ehChaveDuplicada } from '@/data/chaves/duplicada'
import { addItem } from '@/data/gravacao/itens'
import { novoDocumento } from '@/data/leituras/referencias'
import { CLIENTES_DE_EXEMPLO, PESSOAS_DE_EXEMPLO, POSTOS_DE_EXEMPLO } from './conjunto'
import type { CampoDoDono } from './ehDeExemplo'
import { exigirMesmoAmbiente } from './mesmoAmbiente'
import { registroDeExemplo } from './registroDeExemplo'
import { type ColecaoDoServidor, REGISTROS_DO_SERVIDOR } from './registrosDoServidor'

const JA_EXISTEM =
  'Os dados de exemplo já existem neste ambiente (o CNPJ do primeiro cliente de exemplo já está cadastrado). Nada foi gravado. Para gerar de novo, rode antes a Limpeza para Produção, acima.'

/** Um de cada vez, na ordem: os de depois citam os de antes. */
function abrirGravacao() {
  const conferirAmbiente = exigirMesmoAmbiente()
  const criar = async (colecao: string, registro: object): Promise<string> => {
    conferirAmbiente()
    return addItem(colecao, { ...registro, demo: true })
  }
  return {
    criar,
    async criarTodos(colecao: string, registros: readonly object[]): Promise<string[]> {
      const ids: string[] = []
      for (const registro of registros) ids.push(await criar(colecao, registro))
      return ids
    },
    async gravarNoServidor(
      colecao: ColecaoDoServidor,
      qual: number,
      donos: Partial<Record<CampoDoDono, string>> = {},
    ): Promise<void> {
      conferirAmbiente()
      await registroDeExemplo({ acao: 'gravar', colecao, id: novoDocumento(colecao).id, qual, donos })
    },
    /** Antes do primeiro cliente nada se gravou: o CNPJ dele já cadastrado quer dizer que os exemplos estão cá. */
    async criarOPrimeiro(cliente: object): Promise<string> {
      try {
        return await criar('clientes', cliente)
      } catch (erro) {
        throw ehChaveDuplicada(erro) ? new Error(JA_EXISTEM, { cause: erro }) : erro
      }
    },
  }
}

/** Grava no ambiente aberto um pouco de cada coisa, ligado entre si. */
export async function gerarDadosDeExemplo(aoPassar: (etapa: string) => void): Promise<void> {
  const { criar, criarOPrimeiro, criarTodos, gravarNoServidor } = abrirGravacao()
  aoPassar('Criando clientes e postos...')
  const [primeiro, ...outros] = CLIENTES_DE_EXEMPLO
  const clientes = [await criarOPrimeiro(primeiro), ...(await criarTodos('clientes', outros))]
  const postos = await criarTodos(
    'postos',
    POSTOS_DE_EXEMPLO.map(({ nome, cliente }) => ({ nome, clienteId: clientes[cliente]!, status: 'Ativo' })),
  )
  const doPosto = (posto: number) => ({
    postoId: postos[posto]!,
    clienteId: clientes[POSTOS_DE_EXEMPLO[posto]!.cliente]!,
  })

  aoPassar('Gerando financeiro (faturas e despesas)...')
  for (const [i, clienteId] of clientes.entries()) await gravarNoServidor('faturas', i, { clienteId })
  await gravarNoServidor('despesas', 0, { postoId: postos[2]! })
  await gravarNoServidor('despesas', 1, { postoId: postos[0]! })

  aoPassar('Contratando colaboradores e gerando operação...')
  for (const { ficha, posto, tipoJornada, faltou } of PESSOAS_DE_EXEMPLO) {
    const funcionarioId = await criar('funcionarios', ficha)
    const deles = { funcionarioId, postoId: postos[posto]! }
    await criar('escalas', { ...deles, tipoJornada, status: 'Ativo' })
    if (faltou) await criar('ocorrencias', { ...deles, status: 'Falta', data: hoje() })
    else await gravarNoServidor('pontos', 0, deles)
  }

  aoPassar('Injetando auditorias, chamados e estoque...')
  await gravarNoServidor('auditorias', 0, doPosto(0))
  await gravarNoServidor('auditorias', 1, doPosto(2))
  await gravarNoServidor('chamados', 0, doPosto(0))
  await gravarNoServidor('avisos', 0)
  for (const qual of REGISTROS_DO_SERVIDOR.estoque.registros.keys()) await gravarNoServidor('estoque', qual)
}
