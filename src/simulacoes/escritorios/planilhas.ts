import type { CampoDaPlanilha } from '@/cadastro/importacao/camposDaPlanilha'
import { importarPessoas } from '@/cadastro/importacao/importarPessoas'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { abrirConciliacao } from '../conciliacao'
import type { Colega } from './colegas'

/* Os arquivos que dois recebem, e cada um importa sem saber do outro. */

const CPFS = ['529.982.247-25', '111.444.777-35', '390.533.447-05']
export const PLANILHAS = CPFS.map((_, n) => n)

const CAMPOS: CampoDaPlanilha[] = ['nome', 'cpf', 'cargo', 'setor', 'empresa']

/** Duas pessoas, uma sem CPF, com um cargo, um setor e uma empresa que ainda não há. */
export async function importarAEquipe({ casa: { ler } }: Colega, n: number): Promise<void> {
  const lidas = <T>(data: T[]) => ({ data, carregando: false, erro: null })
  const linhas = [
    [`Ana da planilha ${n}`, CPFS[n]!, `Jardineira ${n}`, `Jardins ${n}`, `Filial ${n}`],
    [`Caio da planilha ${n}`, '', `Jardineira ${n}`, 'Viveiro', 'Viveiro Verde'],
  ]
  const guardados = (await ler<Partial<ParametrosDoDp>>('config')).find(({ id }) => id === 'dp')
  const { relatorio, aviso } = await importarPessoas({
    planilha: {
      colunas: CAMPOS.map((campo, indice) => ({ campo, indice, cabecalho: campo, confianca: 1, amostras: [] })),
      linhas,
      numerosDasLinhas: [2, 3],
    },
    cadastro: {
      parametros: { config: { ...PARAMETROS_DO_DP_PADRAO, ...guardados }, carregadoDoBanco: true },
      fichas: lidas(await ler<Funcionario>('funcionarios')),
      empresas: lidas(await ler<Empresa>('empresas')),
    },
    empresaPadrao: { id: 'e', nome: '' },
    ...{ atualizar: n > 0, podeMudarBanco: true, aoAndar() {}, parar: () => false },
  })
  if (aviso.tipo === 'error' || relatorio?.erros.length) throw new Error([aviso.texto, ...relatorio!.erros].join(' '))
}

/** O extrato da conta, com três linhas que não são de nenhum título. */
export async function importarOExtrato({ casa }: Colega, n: number): Promise<void> {
  const linhas = [11, 22, 33].map(valor => ({
    ...{ fitid: `x${n}-${valor}`, data: hoje(), valorCentavos: -(valor * 1_00 + n), memo: `Tarifa ${valor} ${n}` },
  }))
  await abrirConciliacao(casa).importar('banco', linhas, { de: hoje(), ate: hoje() })
}
