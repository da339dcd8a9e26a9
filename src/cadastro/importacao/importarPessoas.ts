import { agoraEmISO } from '../../data/calendario/fuso'
import { gravarVarios, type ItemDaLeva } from '../../data/gravacao/gravarVarios'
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
  /** Não falta nada: a pessoa já estava no cadastro. */
  jaTemFicha?: true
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

/** Com as linhas em levas, a espera pelo servidor é uma para todas; duas levas a caminho não o deixam parado. */
const LINHAS_DA_LEVA = 25
const LEVAS_AO_MESMO_TEMPO = 2

/** A linha 1 é a do cabeçalho. */
const numeroDaLinha = (lugar: number) => lugar + 2

interface OndeProcurar {
  organizacao: ReturnType<typeof lerOrganizacao>
  empresaDe: (nome: string) => Promise<string>
  empresaPadrao: string | undefined
  porCpf: ReadonlyMap<string, Funcionario>
  podeMudarBanco: boolean
}

interface Gravacao {
  conta: 'criados' | 'atualizados'
  /** Nulo quando a ficha já está como a linha diz. */
  item: ItemDaLeva | null
  bancoMantido: boolean
}

async function montarGravacao(
  { empresa, cargo, setor, salario, ...resto }: LinhaLida,
  { organizacao, empresaDe, empresaPadrao, porCpf, podeMudarBanco }: OndeProcurar,
): Promise<Gravacao> {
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
    const dados = { rg: '', ...deQuemENovo, ...daLinha, pontoDesde: agoraEmISO().slice(0, 10) }
    return { conta: 'criados', item: { dados }, bancoMantido: false }
  }
  const { dados, tirados } = podeMudarBanco ? { dados: daLinha, tirados: [] } : tirarCamposDoBanco(daLinha)
  const mudancas = mudancasDaFicha(existente, dados, deQuemENovo)
  const item = Object.keys(mudancas).length > 0 ? { id: existente.id, dados: mudancas } : null
  return { conta: 'atualizados', item, bancoMantido: tirados.length > 0 }
}

interface LinhaPulada {
  motivo: string
  naoEhGente?: true
  jaTemFicha?: true
}

/** Diz por que uma linha não chega a ser gravada; nada, quando chega. */
function filtrarLinhas(porCpf: ReadonlyMap<string, Funcionario>, atualizar: boolean) {
  const vistos = new Set<string>()
  return ({ nome, cpf: doCpf }: LinhaLida): LinhaPulada | undefined => {
    if (!nome) return { motivo: 'a linha não tem nome' }
    const lixo = classificarNome(nome)
    if (lixo) return { motivo: MOTIVOS_DA_FAXINA[lixo].recusa, naoEhGente: true }
    const cpf = numerosDoCpf(doCpf)
    if (vistos.has(cpf)) return { motivo: 'o CPF já apareceu numa linha acima' }
    if (cpf) vistos.add(cpf)
    const existente = porCpf.get(cpf)
    if (!existente || atualizar) return
    return { motivo: estaDesligada(existente) ? 'já tem ficha, desligada' : 'já está no cadastro', jaTemFicha: true }
  }
}

async function importarLinhas(pedido: PedidoDeImportacao, relatorio: RelatorioDaImportacao): Promise<void> {
  const { planilha, cadastro, podeMudarBanco } = pedido
  const { config } = cadastro.parametros
  const empresas = cadastro.empresas.data
  const empresaDe = procurarOuCriarEmpresa(empresas)
  const { id, nome } = pedido.empresaPadrao
  const empresaPadrao = precisaDeEmpresa(planilha) ? id || (nome ? await empresaDe(nome) : empresas[0]?.id) : undefined
  const organizacao = lerOrganizacao(config)
  const porCpf = fichasPorCpf(cadastro.fichas.data)
  const onde = { organizacao, empresaDe, empresaPadrao, porCpf, podeMudarBanco }

  const puladaPor = filtrarLinhas(porCpf, pedido.atualizar)
  const falhas: LinhaDeFora[] = []
  let feitas = 0

  async function gravarLeva(leva: readonly { linha: number; lida: LinhaLida }[]): Promise<void> {
    const falhou = (linha: number, nome = '', erro: unknown) =>
      falhas.push({ linha, nome, motivo: mensagemDeErro(erro, `gravar ${nome}`) })
    const prontas = await Promise.all(
      leva.map(async ({ linha, lida }) => {
        try {
          return [{ linha, nome: lida.nome, gravacao: await montarGravacao(lida, onde) }]
        } catch (erro) {
          falhou(linha, lida.nome, erro)
          return []
        }
      }),
    )
    const itens = prontas.flat().filter(({ gravacao }) => gravacao.item)
    const erros = await gravarVarios(
      'funcionarios',
      itens.flatMap(({ gravacao }) => gravacao.item ?? []),
    )
    const erroDe = new Map(itens.map(({ linha }, i) => [linha, erros[i]]))
    for (const { linha, nome, gravacao } of prontas.flat()) {
      const erro = erroDe.get(linha)
      if (erro) falhou(linha, nome, erro)
      else {
        relatorio[gravacao.conta]++
        if (!gravacao.item) relatorio.jaEmDia++
        if (gravacao.bancoMantido) relatorio.bancoMantido++
      }
    }
    feitas += leva.length
    pedido.aoAndar(feitas)
  }

  const andando = new Set<Promise<void>>()
  let leva: { linha: number; lida: LinhaLida }[] = []
  for (const [lugar, celulas] of planilha.linhas.entries()) {
    if (pedido.parar()) {
      relatorio.naoLidas = planilha.linhas.length - lugar
      break
    }
    const linha = numeroDaLinha(lugar)
    const lida = lerLinha(planilha.colunas, celulas)
    const pulada = puladaPor(lida)
    if (pulada) {
      const { nome = '', cargo, setor } = lida
      const { motivo, naoEhGente, jaTemFicha } = pulada
      relatorio.pulados++
      relatorio.deFora.push({ linha, nome, motivo, ...(jaTemFicha && { jaTemFicha }) })
      if (naoEhGente) relatorio.recusados.push(`Linha ${linha}: "${nome}" — ${motivo}.`)
      // A ficha fica como está, mas o cargo e o setor da linha entram nas listas da empresa como os das outras.
      if (jaTemFicha && cargo) organizacao.cargoDe(cargo)
      if (jaTemFicha && setor) organizacao.setorDe(setor)
      feitas++
      continue
    }
    leva.push({ linha, lida })
    if (leva.length < LINHAS_DA_LEVA) continue
    const esta = gravarLeva(leva).finally(() => andando.delete(esta))
    andando.add(esta)
    leva = []
    if (andando.size >= LEVAS_AO_MESMO_TEMPO) await Promise.race(andando)
  }
  await Promise.all([...andando, gravarLeva(leva)])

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
