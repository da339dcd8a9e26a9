import { agoraEmISO } from '../../data/calendario/fuso'
import { addItem, updateItem } from '../../data/gravacao/itens'
import type { RespostaDaColecao } from '../../data/leituras/ganchos'
import type { ParametrosDaTela } from '../../folha/parametros'
import { mensagemDeErro } from '../../shell/erros/frases'
import type { AvisoDaAcao } from '../saida/avisoDaSaida'
import { estaDesligada } from '../situacaoDaPessoa'
import type { Empresa, Funcionario } from '../tipos'
import { vinculoPadrao } from '../vinculo'
import { numerosDoCpf } from './camposDaPlanilha'
import { classificarNome, MOTIVOS_DA_FAXINA, tirarCamposDoBanco } from './faxinaCadastro'
import { fichasPorCpf, type LinhaLida, lerLinha, mudancasDaFicha } from './fichaDaLinha'
import type { PlanilhaDePessoas } from './lerPlanilha'
import { guardarOrganizacao, lerOrganizacao, procurarOuCriarEmpresa } from './organizacaoDaPlanilha'

export interface LinhaDeFora {
  linha: number
  nome: string
  motivo: string
}

export interface RelatorioDaImportacao {
  criados: number
  atualizados: number
  /** Dos atualizados, os que já estavam como na planilha: nada foi gravado. */
  jaEmDia: number
  pulados: number
  /** Uma frase por linha que não se conseguiu gravar. */
  erros: string[]
  /** Uma frase por linha que não é de uma pessoa. */
  recusados: string[]
  /** Os que entraram na lista da empresa; ausente quando uma falha parou a importação. */
  cargosNovos?: string[]
  /** Fichas que ficaram com a conta bancária que tinham, porque quem importou não a pode mudar. */
  bancoMantido: number
  /** Toda linha que não criou nem atualizou uma ficha, na ordem da planilha. */
  deFora: LinhaDeFora[]
  /** As que faltavam quando alguém mandou parar. */
  naoLidas: number
}

export interface CadastroParaImportar {
  parametros: Pick<ParametrosDaTela, 'config' | 'carregadoDoBanco'>
  /** Todas as fichas, e não só as das empresas escolhidas no cabeçalho. */
  fichas: RespostaDaColecao<Funcionario>
  empresas: RespostaDaColecao<Empresa>
}

export interface PedidoDeImportacao {
  planilha: Pick<PlanilhaDePessoas, 'colunas' | 'linhas'>
  cadastro: CadastroParaImportar
  /** A empresa de quem a planilha não diz a sua: uma que existe, ou o nome de uma nova. */
  empresaPadrao: { id: string; nome: string }
  atualizar: boolean
  podeMudarBanco: boolean
  aoAndar: (linhasFeitas: number) => void
  /** Perguntado antes de cada linha. */
  parar: () => boolean
}

const naoChegou = ({ loading, error, semAcesso }: RespostaDaColecao<unknown>) => loading || !!error || !!semAcesso

/** Sem as listas inteiras, quem já existe entraria de novo e os cargos da empresa dariam lugar aos de fábrica. */
export const cadastroIncompleto = ({ parametros, fichas, empresas }: CadastroParaImportar): boolean =>
  !parametros.carregadoDoBanco || naoChegou(fichas) || naoChegou(empresas)

/** Se há pessoas na planilha sem a empresa delas. */
export function precisaDeEmpresa({ colunas, linhas }: PedidoDeImportacao['planilha']): boolean {
  const coluna = colunas.find(({ campo }) => campo === 'empresa')
  return !coluna || linhas.some(linha => !linha[coluna.indice])
}

/** Cada gravação espera o servidor algumas vezes; juntas, as esperas não se somam. */
const AO_MESMO_TEMPO = 8

function filaDeGravacoes() {
  const andando = new Set<Promise<unknown>>()
  return {
    /** Volta quando há lugar para a próxima. */
    comecar: async (gravacao: Promise<unknown>): Promise<void> => {
      const esta = gravacao.finally(() => andando.delete(esta))
      andando.add(esta)
      if (andando.size >= AO_MESMO_TEMPO) await Promise.race(andando)
    },
    terminar: () => Promise.all(andando),
  }
}

/** A linha 1 é a do cabeçalho. */
const numeroDaLinha = (lugar: number) => lugar + 2

async function importarLinhas(pedido: PedidoDeImportacao, relatorio: RelatorioDaImportacao): Promise<void> {
  const { planilha, cadastro, atualizar, podeMudarBanco } = pedido
  const { config } = cadastro.parametros
  const empresas = cadastro.empresas.data
  const empresaDe = procurarOuCriarEmpresa(empresas)
  const { id, nome } = pedido.empresaPadrao
  const empresaPadrao = precisaDeEmpresa(planilha) ? id || (nome ? await empresaDe(nome) : empresas[0]?.id) : undefined

  const organizacao = lerOrganizacao(config)
  const porCpf = fichasPorCpf(cadastro.fichas.data)
  const vistos = new Set<string>()
  const gravacoes = filaDeGravacoes()
  const falhas: LinhaDeFora[] = []
  let feitas = 0
  const andar = () => pedido.aoAndar(++feitas)

  async function gravar({ empresa, cargo, setor, salario, ...resto }: LinhaLida): Promise<void> {
    const listado = cargo ? organizacao.cargoDe(cargo) : undefined
    const daLinha: Partial<Funcionario> = {
      ...resto,
      ...(listado && { cargo: listado.nome }),
      ...(setor && { setor: organizacao.setorDe(setor) }),
      ...(salario && { salarioCentavos: salario }),
      ...(empresa && { empresaId: await empresaDe(empresa) }),
    }
    const deQuemENovo: Partial<Funcionario> = {
      ...(empresaPadrao && { empresaId: empresaPadrao }),
      ...(listado?.salarioBaseCentavos && { salarioCentavos: listado.salarioBaseCentavos }),
      vinculo: vinculoPadrao,
      status: 'Ativo',
    }
    const existente = porCpf.get(numerosDoCpf(resto.cpf))
    if (!existente) {
      const pontoDesde = agoraEmISO().slice(0, 10)
      await addItem('funcionarios', { rg: '', ...deQuemENovo, ...daLinha, pontoDesde })
      relatorio.criados++
      return
    }
    const { dados, tirados } = podeMudarBanco ? { dados: daLinha, tirados: [] } : tirarCamposDoBanco(daLinha)
    const mudancas = mudancasDaFicha(existente, dados, deQuemENovo)
    if (Object.keys(mudancas).length > 0) await updateItem('funcionarios', existente.id, mudancas)
    else relatorio.jaEmDia++
    relatorio.atualizados++
    if (tirados.length > 0) relatorio.bancoMantido++
  }

  /** Por que a linha não chega a ser gravada; nada, quando chega. */
  function motivoParaPular(linha: number, { nome = '', cpf: doCpf, cargo, setor }: LinhaLida): string | undefined {
    if (!nome) return 'a linha não tem nome'
    const lixo = classificarNome(nome)
    if (lixo) {
      const { recusa } = MOTIVOS_DA_FAXINA[lixo]
      relatorio.recusados.push(`Linha ${linha}: "${nome}" — ${recusa}.`)
      return recusa
    }
    const cpf = numerosDoCpf(doCpf)
    if (!cpf) return
    if (vistos.has(cpf)) return 'o CPF já apareceu numa linha acima'
    vistos.add(cpf)
    const existente = porCpf.get(cpf)
    if (!existente || atualizar) return
    // A ficha fica como está, mas o cargo e o setor da linha entram nas listas da empresa como os das outras.
    if (cargo) organizacao.cargoDe(cargo)
    if (setor) organizacao.setorDe(setor)
    return estaDesligada(existente) ? 'já tem ficha, desligada' : 'já está no cadastro'
  }

  for (const [lugar, celulas] of planilha.linhas.entries()) {
    if (pedido.parar()) {
      relatorio.naoLidas = planilha.linhas.length - lugar
      break
    }
    const linha = numeroDaLinha(lugar)
    const lida = lerLinha(planilha.colunas, celulas)
    const nome = lida.nome ?? ''
    const motivo = motivoParaPular(linha, lida)
    if (motivo) {
      relatorio.pulados++
      relatorio.deFora.push({ linha, nome, motivo })
      andar()
      continue
    }
    const gravacao = gravar(lida).catch(erro => {
      falhas.push({ linha, nome, motivo: mensagemDeErro(erro, `gravar ${nome}`) })
    })
    await gravacoes.comecar(gravacao.then(andar))
  }
  await gravacoes.terminar()

  const naOrdem = (a: LinhaDeFora, b: LinhaDeFora) => a.linha - b.linha
  relatorio.erros = falhas.sort(naOrdem).map(({ linha, motivo }) => `Linha ${linha}: ${motivo}`)
  relatorio.deFora = [...relatorio.deFora, ...falhas].sort(naOrdem)
  relatorio.cargosNovos = await guardarOrganizacao(config, organizacao)
}

export interface ResultadoDaImportacao {
  /** Nulo quando nada chegou a ser lido. */
  relatorio: RelatorioDaImportacao | null
  aviso: AvisoDaAcao
}

const recusar = (texto: string): ResultadoDaImportacao => ({ relatorio: null, aviso: { texto, tipo: 'error' } })

/**
 * Uma ficha por CPF: quem já está no cadastro é atualizado ou fica como está, e por isso a mesma planilha pode ser
 * importada de novo.
 */
export async function importarPessoas(pedido: PedidoDeImportacao): Promise<ResultadoDaImportacao> {
  const { planilha, cadastro, empresaPadrao } = pedido
  if (cadastroIncompleto(cadastro))
    return recusar('O cadastro ainda não carregou inteiro — nada foi importado. Tente de novo em alguns segundos.')
  const semEmpresa = !empresaPadrao.id && !empresaPadrao.nome && cadastro.empresas.data.length === 0
  if (semEmpresa && precisaDeEmpresa(planilha)) return recusar('Escolha (ou crie) a empresa padrão antes de importar.')

  const relatorio: RelatorioDaImportacao = {
    criados: 0,
    atualizados: 0,
    jaEmDia: 0,
    pulados: 0,
    erros: [],
    recusados: [],
    bancoMantido: 0,
    deFora: [],
    naoLidas: 0,
  }
  try {
    await importarLinhas(pedido, relatorio)
  } catch (erro) {
    console.error('[importação]', erro)
    const texto = 'A importação parou no meio — veja o relatório e rode de novo (CPFs já gravados não duplicam).'
    return { relatorio, aviso: { texto, tipo: 'error' } }
  }
  const contas = `${relatorio.criados} criado(s), ${relatorio.atualizados} atualizado(s).`
  const como = relatorio.naoLidas ? 'Importação parada' : 'Importação concluída'
  return { relatorio, aviso: { texto: `${como}: ${contas}`, tipo: 'success' } }
}
