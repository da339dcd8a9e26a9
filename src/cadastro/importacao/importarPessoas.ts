import type { ValeDesde } from '@nuvem/comum/anteriores'
import { novoId } from '@nuvem/comum/caminhos'
import { ehTrocaVencida } from '@nuvem/comum/escrita'
import { type FeriasEmAberto, feriasEmAberto, UM_ANO_DE_FERIAS } from '@/afastamentos/ferias/deAntesDoSistema'
import { faltaDizerDosVales } from '@/beneficios/oQueFaltaDizer'
import { type Dia, somarMeses } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { ehChaveDuplicada } from '@/data/chaves/duplicada'
import { gravarVarios, type ItemDaLeva, jaEntrou } from '@/data/gravacao/gravarVarios'
import { lerDocumentoAtual } from '@/data/gravacao/leituraAnterior'
import type { RespostaDaColecao } from '@/data/leituras/colecoes'
import { assumirRecusa } from '@/data/offline/pendencias'
import { idDoConteudo } from '@/data/texto/sha256'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { ParametrosDaTela } from '../parametros'
import { quemEntra } from '../quemEntra'
import type { AvisoDaAcao } from '../saida/avisoDaSaida'
import { estaDesligada } from '../situacaoDaPessoa'
import type { Empresa, Funcionario } from '../tipos'
import { numerosDoCpf } from './camposDaPlanilha'
import { ressalvasDaLinha } from './conferirColunas'
import { classificarNome, MOTIVOS_DA_FAXINA, tirarCamposDoBanco } from './faxinaCadastro'
import { fichasPorCpf, type LinhaLida, lerLinha } from './fichaDaLinha'
import type { ColunaDaPlanilha, PlanilhaDePessoas } from './lerPlanilha'
import { guardarOrganizacao, lerEmpresas, lerOrganizacao } from './organizacaoDaPlanilha'
import { lerQuemEstaDeSaida, lerQuemJaSaiu } from './quemJaSaiu'
import {
  type MudancaDeContratos,
  mudancasDeQuemExiste,
  porQueNaoMudaOContrato,
  prepararMudancas,
  semOContratoQueAcabou,
  seOContratoEOMesmo,
} from './quemJaTemFicha'

export interface LinhaDoRelatorio {
  linha: number
  nome: string
  motivo: string
  /** A da pessoa, quando a linha entrou. */
  fichaId?: string
}

export interface LinhaDeFora extends LinhaDoRelatorio {
  tipo: 'incompleta' | 'lixo' | 'jaSaiu' | 'repetida' | 'semContrato' | 'jaTemFicha' | 'erro'
}

interface Andamento {
  criados: number
  atualizados: number
  /** Dos atualizados, os que já estavam como na planilha: nada foi gravado. */
  jaEmDia: number
  /** Fichas que ficaram com a conta bancária que tinham, porque quem importou não a pode mudar. */
  bancoMantido: number
  /** Toda linha que não criou nem atualizou uma ficha. */
  deFora: LinhaDeFora[]
  /** As que entraram com um valor inválido, ou sem um que não se entendeu. */
  aConferir: LinhaDoRelatorio[]
  /** As que faltavam quando alguém mandou parar. */
  naoLidas: number
  /** Dos criados, os de quem não se sabe se recebem vales. */
  semDizerDosVales: number
  /** Os que entraram na lista da empresa; ausente quando uma falha parou a importação. */
  cargosNovos?: string[]
}

export interface RelatorioDaImportacao extends Andamento {
  pulados: number
  /** Uma frase por linha que não se conseguiu gravar. */
  erros: string[]
  /** Uma frase por linha que não é de uma pessoa. */
  recusados: string[]
}

function montarRelatorio(andamento: Andamento): RelatorioDaImportacao {
  const deFora = andamento.deFora.toSorted((a, b) => a.linha - b.linha)
  const doTipo = (qual: LinhaDeFora['tipo']) => deFora.filter(({ tipo }) => tipo === qual)
  const erros = doTipo('erro').map(({ linha, motivo }) => `Linha ${linha}: ${motivo}`)
  const recusados = doTipo('lixo').map(({ linha, nome, motivo }) => `Linha ${linha}: "${nome}" — ${motivo}.`)
  const aConferir = andamento.aConferir.toSorted((a, b) => a.linha - b.linha)
  return { ...andamento, deFora, aConferir, erros, recusados, pulados: deFora.length - erros.length }
}

export interface CadastroParaImportar {
  parametros: Pick<ParametrosDaTela, 'config' | 'carregadoDoBanco'>
  /** Todas as fichas, e não só as das empresas escolhidas no cabeçalho. */
  fichas: RespostaDaColecao<Funcionario>
  empresas: RespostaDaColecao<Empresa>
}

export interface PedidoDeImportacao {
  planilha: Pick<PlanilhaDePessoas, 'colunas' | 'linhas' | 'numerosDasLinhas'>
  cadastro: CadastroParaImportar
  /** A empresa de quem a planilha não diz a sua: uma que existe, ou o nome de uma nova. */
  empresaPadrao: { id: string; nome: string }
  atualizar: boolean
  /** Desde quando valem os salários e cargos diferentes dos que as fichas têm. */
  desde?: ValeDesde | null
  podeMudarBanco: boolean
  aoAndar: (linhasFeitas: number) => void
  /** Perguntado antes de cada linha. */
  parar: () => boolean
}

const naoChegou = ({ carregando, erro, semAcesso }: RespostaDaColecao<unknown>) => carregando || !!erro || !!semAcesso

/** Sem as listas inteiras, quem já existe entraria de novo e os cargos da empresa dariam lugar aos de fábrica. */
export const cadastroIncompleto = ({ parametros, fichas, empresas }: CadastroParaImportar): boolean =>
  !parametros.carregadoDoBanco || naoChegou(fichas) || naoChegou(empresas)

/** Se há pessoas na planilha sem a empresa delas. */
export function precisaDeEmpresa({ colunas, linhas }: Pick<PlanilhaDePessoas, 'colunas' | 'linhas'>): boolean {
  const coluna = colunas.find(({ campo }) => campo === 'empresa')
  return !coluna || linhas.some(linha => !linha[coluna.indice])
}

/** Com as linhas em levas, a espera pelo servidor é uma para todas; duas levas a caminho não o deixam parado. */
const LINHAS_DA_LEVA = 25
const LEVAS_AO_MESMO_TEMPO = 2

interface OndeProcurar {
  colunas: readonly ColunaDaPlanilha[]
  organizacao: ReturnType<typeof lerOrganizacao>
  empresas: ReturnType<typeof lerEmpresas>
  empresaPadrao: string | undefined
  porCpf: Map<string, Funcionario>
  atualizar: boolean
  podeMudarBanco: boolean
  contratos: MudancaDeContratos
  deSaida: ReturnType<typeof lerQuemEstaDeSaida>
  /** O id de quem nasce desta linha. */
  idDaLinha: (linha: LinhaDaLeva) => string | Promise<string>
}

interface Gravacao {
  conta: 'criados' | 'atualizados'
  fichaId: string
  /** De quem já a tinha, como se leu. */
  ficha?: Funcionario
  /** Nulo quando a ficha já está como a linha diz. */
  item: ItemDaLeva | null
  bancoMantido: boolean
  /** O que a linha diz e não se grava por aqui. */
  ressalva?: string
}

const FERIAS_DE_OUTRO_CONTRATO = 'férias em aberto: o dia não é de um ano deste contrato, e não entrou'
const DIAS_SEM_ANO = 'dias de férias em aberto: sem “Férias em aberto desde” não se sabe de que ano são, e não entraram'

/** Há sistemas que dão os dias ganhos até hoje, e não os que faltam tirar. */
function ressalvaDoAnoQueCorre({ feriasEmAbertoDesde, diasDeFeriasEmAberto }: Required<FeriasEmAberto>, dia: Dia) {
  const jaTirados = UM_ANO_DE_FERIAS - diasDeFeriasEmAberto
  const corre = somarMeses(feriasEmAbertoDesde, 12) > dia
  return corre && jaTirados ? `férias em aberto: do ano que ainda corre, ${jaTirados} dias contam como já tirados` : ''
}

async function montarGravacao(
  desta: LinhaDaLeva,
  { organizacao, empresas, empresaPadrao, porCpf, podeMudarBanco, contratos, idDaLinha }: OndeProcurar,
): Promise<Gravacao> {
  const { lida, contratoMudou } = desta
  const existente = porCpf.get(numerosDoCpf(lida.cpf))
  const { linha, ressalva: doQueAcabou } = semOContratoQueAcabou(lida, existente)
  const { empresa, vinculo, cargo, setor, salario, feriasEmAbertoDesde, diasDeFeriasEmAberto, ...resto } = linha
  const listado = cargo ? organizacao.cargoDe(cargo) : undefined
  const emAberto =
    feriasEmAbertoDesde &&
    feriasEmAberto(
      { ...(existente ?? { pontoDesde: hoje() }), ...(resto.admissao && { admissao: resto.admissao }) },
      { desde: feriasEmAbertoDesde, dias: diasDeFeriasEmAberto ? Number(diasDeFeriasEmAberto) : null },
      hoje(),
    )
  const daLinha: Partial<Funcionario> = {
    ...resto,
    ...emAberto,
    ...(listado && { cargo: listado.nome }),
    ...(setor && { setor: organizacao.setorDe(setor) }),
    ...(salario && { salarioCentavos: salario }),
  }
  const deQuemENovo: Partial<Funcionario> = {
    ...(empresaPadrao && { empresaId: empresaPadrao }),
    ...quemEntra({ vinculo, cargo: listado, ...(!existente && { pontoDesde: hoje() }) }),
  }
  const semAno = diasDeFeriasEmAberto ? DIAS_SEM_ANO : ''
  const dasFerias =
    emAberto === null ? FERIAS_DE_OUTRO_CONTRATO : emAberto ? ressalvaDoAnoQueCorre(emAberto, hoje()) : semAno
  if (!existente) {
    const empresaId = empresa && (await empresas.acharOuCriar(empresa))
    const dados = { rg: '', ...deQuemENovo, ...daLinha, ...(empresaId && { empresaId }) }
    const fichaId = await idDaLinha(desta)
    const item = { id: fichaId, novo: true, dados }
    return { conta: 'criados', fichaId, item, bancoMantido: false, ...(dasFerias && { ressalva: dasFerias }) }
  }
  const { dados, tirados } = podeMudarBanco ? { dados: daLinha, tirados: [] } : tirarCamposDoBanco(daLinha)
  const { mudancas, ressalva } = await mudancasDeQuemExiste(
    { ficha: existente, daLinha: dados, empresa, vinculo, deQuemENovo, contratoMudou },
    empresas,
    contratos,
  )
  const item = Object.keys(mudancas).length > 0 ? { id: existente.id, dados: mudancas } : null
  const ressalvas = [doQueAcabou, ressalva, dasFerias].filter(Boolean).join('; ')
  return {
    conta: 'atualizados',
    fichaId: existente.id,
    ficha: existente,
    item,
    bancoMantido: tirados.length > 0,
    ...(ressalvas && { ressalva: ressalvas }),
  }
}

type Pulo = Pick<LinhaDeFora, 'motivo' | 'tipo' | 'fichaId'>

function comoJaEsta(ficha: Funcionario): Pulo {
  const { id: fichaId } = ficha
  if (estaDesligada(ficha)) return { tipo: 'jaTemFicha', motivo: 'já tem ficha, desligada', fichaId }
  const semContrato = porQueNaoMudaOContrato(ficha)
  if (semContrato) return { tipo: 'semContrato', motivo: semContrato, fichaId }
  return { tipo: 'jaTemFicha', motivo: 'já está no cadastro', fichaId }
}

/** Diz por que uma linha não chega a ser gravada; nada, quando chega. */
function filtrarLinhas(
  planilha: PedidoDeImportacao['planilha'],
  porCpf: ReadonlyMap<string, Funcionario>,
  atualizar: boolean,
) {
  const porQueJaSaiu = lerQuemJaSaiu(planilha, porCpf)
  const vistos = new Set<string>()
  return ({ celulas, lida: { nome, cpf: doCpf } }: LinhaDaLeva): Pulo | undefined => {
    if (!nome) return { tipo: 'incompleta', motivo: 'a linha não tem nome' }
    const lixo = classificarNome(nome)
    if (lixo) return { tipo: 'lixo', motivo: MOTIVOS_DA_FAXINA[lixo].recusa }
    const saida = porQueJaSaiu(celulas)
    if (saida) return { tipo: 'jaSaiu', motivo: saida }
    const cpf = numerosDoCpf(doCpf)
    if (vistos.has(cpf)) return { tipo: 'repetida', motivo: 'o CPF já apareceu numa linha acima' }
    if (cpf) vistos.add(cpf)
    const existente = porCpf.get(cpf)
    return existente && !atualizar ? comoJaEsta(existente) : undefined
  }
}

interface LinhaDaLeva {
  linha: number
  celulas: readonly string[]
  lida: LinhaLida
  contratoMudou?: boolean
}

/** A ficha que um colega acabou de criar, talvez com a mesma planilha, ou aquela em que acabou de mudar o contrato. */
async function fichaDoColega(falha: unknown, { conta, fichaId }: Gravacao): Promise<Funcionario | null> {
  if (ehTrocaVencida(falha)) assumirRecusa(falha)
  else if (conta !== 'criados' || !jaEntrou(falha)) return null
  const id = ehChaveDuplicada(falha) ? falha.existenteId : fichaId
  const ficha = await lerDocumentoAtual('funcionarios', id).catch(() => null)
  return ficha && ({ ...ficha, id } as Funcionario)
}

async function gravarLeva(leva: readonly LinhaDaLeva[], onde: OndeProcurar, andamento: Andamento): Promise<void> {
  const falhou = ({ linha, lida: { nome = '?' } }: LinhaDaLeva, erro: unknown) =>
    andamento.deFora.push({ linha, nome, tipo: 'erro', motivo: mensagemDeErro(erro, `gravar ${nome}`) })
  const contar = (
    { linha, celulas, lida: { nome = '' } }: LinhaDaLeva,
    { conta, fichaId, ficha, item, bancoMantido, ressalva }: Gravacao,
  ) => {
    const daLinha = ressalvasDaLinha(onde.colunas, celulas, item?.dados ?? {})
    const ressalvas = [...daLinha, ressalva, onde.deSaida(celulas, ficha)].filter(Boolean)
    if (ressalvas.length) andamento.aConferir.push({ linha, nome, motivo: ressalvas.join('; '), fichaId })
    andamento[conta]++
    if (conta === 'criados' && item && faltaDizerDosVales(item.dados, hoje())) andamento.semDizerDosVales++
    if (!item) andamento.jaEmDia++
    if (bancoMantido) andamento.bancoMantido++
  }

  const aGravar: { desta: LinhaDaLeva; gravacao: Gravacao; item: ItemDaLeva }[] = []
  for (const desta of leva) {
    try {
      const gravacao = await montarGravacao(desta, onde)
      if (gravacao.item) aGravar.push({ desta, gravacao, item: gravacao.item })
      else contar(desta, gravacao)
    } catch (erro) {
      falhou(desta, erro)
    }
  }
  const erros = await gravarVarios(
    'funcionarios',
    aGravar.map(({ item, gravacao: { ficha } }) =>
      ficha ? { ...item, dados: seOContratoEOMesmo(ficha, item.dados) } : item,
    ),
  )
  const porAtualizar: LinhaDaLeva[] = []
  for (const [i, { desta, gravacao }] of aGravar.entries()) {
    const { linha, lida } = desta
    const cpf = numerosDoCpf(lida.cpf)
    const doColega = erros[i] ? await fichaDoColega(erros[i], gravacao) : null
    if (!erros[i]) contar(desta, gravacao)
    else if (!doColega) falhou(desta, erros[i])
    else if (onde.atualizar && cpf) {
      onde.porCpf.set(cpf, doColega)
      porAtualizar.push({ ...desta, contratoMudou: ehTrocaVencida(erros[i]) })
    } else andamento.deFora.push({ linha, nome: lida.nome ?? '', ...comoJaEsta(doColega) })
  }
  if (porAtualizar.length) await gravarLeva(porAtualizar, onde, andamento)
}

async function importarLinhas(pedido: PedidoDeImportacao, andamento: Andamento): Promise<void> {
  const { planilha, cadastro, atualizar, podeMudarBanco, aoAndar } = pedido
  const { config } = cadastro.parametros
  const empresas = lerEmpresas(cadastro.empresas.data)
  const { id, nome } = pedido.empresaPadrao
  const empresaPadrao = precisaDeEmpresa(planilha)
    ? id || (nome ? await empresas.acharOuCriar(nome) : cadastro.empresas.data[0]?.id)
    : undefined
  const organizacao = lerOrganizacao(config)
  const porCpf = fichasPorCpf(cadastro.fichas.data)
  const contratos = await prepararMudancas(pedido.desde ?? null)
  const daPlanilha = await idDoConteudo(planilha.linhas)
  const onde: OndeProcurar = {
    colunas: planilha.colunas,
    organizacao,
    empresas,
    empresaPadrao,
    porCpf,
    atualizar,
    podeMudarBanco,
    contratos,
    deSaida: lerQuemEstaDeSaida(planilha.colunas),
    // Sem CPF, só o lugar na planilha diz que a pessoa é a mesma.
    idDaLinha: ({ linha, lida }) => (numerosDoCpf(lida.cpf) ? novoId() : idDoConteudo(daPlanilha, linha)),
  }
  const puloDe = filtrarLinhas(planilha, porCpf, atualizar)

  // Quem troca de ambiente no meio não leva as pessoas de um para o outro.
  const ambiente = lerOrgIdAtual()
  const trocouDeAmbiente = () => lerOrgIdAtual() !== ambiente

  let feitas = 0
  const andando = new Set<Promise<void>>()
  async function mandar(leva: readonly LinhaDaLeva[]): Promise<void> {
    if (trocouDeAmbiente()) return
    await gravarLeva(leva, onde, andamento)
    feitas += leva.length
    aoAndar(feitas)
  }

  let leva: LinhaDaLeva[] = []
  for (const [lugar, celulas] of planilha.linhas.entries()) {
    if (pedido.parar() || trocouDeAmbiente()) {
      andamento.naoLidas = planilha.linhas.length - lugar
      break
    }
    const desta = { linha: planilha.numerosDasLinhas[lugar]!, celulas, lida: lerLinha(planilha.colunas, celulas) }
    const pulo = puloDe(desta)
    if (!pulo) leva.push(desta)
    else {
      const { nome = '', cargo, setor } = desta.lida
      andamento.deFora.push({ linha: desta.linha, nome, ...pulo })
      feitas++
      // A ficha fica como está, mas o cargo e o setor da linha entram nas listas da empresa como os das outras.
      if (pulo.fichaId) organizacao.lembrar(cargo, setor)
    }
    if (leva.length < LINHAS_DA_LEVA) continue
    const esta = mandar(leva).finally(() => andando.delete(esta))
    andando.add(esta)
    leva = []
    if (andando.size >= LEVAS_AO_MESMO_TEMPO) await Promise.race(andando)
  }
  await Promise.all([...andando, mandar(leva)])
  if (trocouDeAmbiente()) throw new Error('O ambiente mudou com a importação no meio.')
  andamento.cargosNovos = await guardarOrganizacao(config, organizacao)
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

  const andamento: Andamento = {
    criados: 0,
    atualizados: 0,
    jaEmDia: 0,
    bancoMantido: 0,
    semDizerDosVales: 0,
    deFora: [],
    aConferir: [],
    naoLidas: 0,
  }
  try {
    await importarLinhas(pedido, andamento)
  } catch (erro) {
    console.error('[importação]', erro)
    const texto = 'A importação parou no meio — veja o relatório e rode de novo (CPFs já gravados não duplicam).'
    return { relatorio: montarRelatorio(andamento), aviso: { texto, tipo: 'error' } }
  }
  const { naoLidas } = andamento
  const [criados, atualizados] = [andamento.criados, andamento.atualizados].map(n => n.toLocaleString('pt-BR'))
  const como = naoLidas ? 'Importação parada' : 'Importação concluída'
  return {
    relatorio: montarRelatorio(andamento),
    aviso: { texto: `${como}: ${criados} criado(s), ${atualizados} atualizado(s).`, tipo: 'success' },
  }
}
