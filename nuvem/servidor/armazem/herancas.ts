import type { CampoHerdado } from '../../comum/acesso'
import { passadoDe, valorNoDia } from '../../comum/anteriores'
import { caminhoDaColecao, colecaoDoDocumento, lugarDaColecao } from '../../comum/caminhos'
import { CAMPO_ID, type Filtro, iguais } from '../../comum/consulta'
import type { DadosCrus } from '../../comum/valores'
import type { Banco } from '../banco'
import { diaDoNegocio } from '../fuso'
import { copiado } from './copias'
import { fazerPelaNota } from './fazerPelaNota'
import { mudaAlgo } from './mudancas'
import { comOutraGravacao, conferirSo, umPorUm } from './outraGravacao'
import { Andamento, porPartes } from './porPartes'
import type { Armazem, Mudanca, MudancasDoAmbiente, Perguntas } from './porta'

export interface Heranca extends CampoHerdado {
  /** A coleção dos registros que herdam. */
  para: string
}

const DIA_MS = 86_400_000

function comValor(dados: DadosCrus, campo: string, valor: unknown): DadosCrus {
  if (iguais(dados[campo], valor)) return dados
  const { [campo]: _, ...outros } = dados
  return iguais(valor, null) ? outros : { ...outros, [campo]: valor }
}

/** De um instante, o dia em que foi; um dia, ou um mês, fica como está. */
function diaDoCampo(escrito: string): string {
  const instante = escrito.length > 'AAAA-MM-DD'.length ? Date.parse(escrito) : Number.NaN
  return Number.isNaN(instante) ? escrito : diaDoNegocio(instante)
}

const donoDe = ({ por }: Heranca, id: string, dados: DadosCrus): unknown => (por === CAMPO_ID ? id : dados[por])

function herdadoDe(dono: DadosCrus, { valor, noDiaDe }: Heranca, registro: DadosCrus): unknown {
  const dia = noDiaDe && registro[noDiaDe]
  return typeof dia === 'string' && dia ? valorNoDia(dono, valor, diaDoCampo(dia)) : dono[valor]
}

/** As mudanças com o campo herdado certo. */
function* herdar({ ambiente, mudancas }: MudancasDoAmbiente, heranca: Heranca): Perguntas<Mudanca[]> {
  const { campo, de, para, largaSemDono } = heranca
  const mudados = mudancas.filter(m => m.colecao === de && mudaAlgo(m))
  const donos = new Map<unknown, DadosCrus>(mudados.map(({ id, antes, depois }) => [id, depois ?? antes ?? {}]))
  const citados = mudancas.flatMap(m => (m.colecao === para && m.depois ? [donoDe(heranca, m.id, m.depois)] : []))
  const porLer = [...new Set(citados)].filter(id => typeof id === 'string' && !donos.has(id))
  if (porLer.length) {
    const lidos = yield { colecao: caminhoDaColecao(ambiente, de), filtros: [[CAMPO_ID, 'in', porLer]], ordem: [] }
    for (const { id, texto } of lidos) donos.set(id, JSON.parse(texto))
  }
  return mudancas.map((mudanca): Mudanca => {
    const { colecao, id, antes, depois } = mudanca
    if (colecao !== para || !depois) return mudanca
    const qual = donoDe(heranca, id, depois)
    const dono = donos.get(qual)
    // O dono pode já não existir: o registro continua a ser de quem era.
    const semDono = largaSemDono && !qual ? null : antes?.[campo]
    const herdado = dono ? herdadoDe(dono, heranca, depois) : semDono
    return { ...mudanca, depois: comValor(depois, campo, herdado) }
  })
}

/** Também quando é só outro o dia em que mudou. */
function mudouDeValor({ valor, noDiaDe }: Heranca, { antes, depois }: Mudanca): boolean {
  const passado = (dados: DadosCrus | null) => passadoDe(dados).filter(um => um.campo === valor)
  return !iguais(antes?.[valor], depois?.[valor]) || (!!noDiaDe && !iguais(passado(antes), passado(depois)))
}

function doDiaEmDiante({ noDiaDe, ultimosDias }: Heranca): Filtro[] {
  return noDiaDe && ultimosDias ? [[noDiaDe, '>=', diaDoNegocio(Date.now() - ultimosDias * DIA_MS)]] : []
}

/** As mudanças, e as dos outros registros de quem mudou de valor. */
function* espalhar({ ambiente, mudancas }: MudancasDoAmbiente, heranca: Heranca): Perguntas<Mudanca[]> {
  const { campo, de, para, por } = heranca
  const mudaram = mudancas.filter(m => m.colecao === de && m.depois && mudouDeValor(heranca, m))
  if (!mudaram.length || heranca.soAoGravar) return mudancas
  const donos = new Map<unknown, DadosCrus>(mudaram.map(({ id, depois }) => [id, depois!]))
  const tocados = new Set(mudancas.flatMap(m => (m.colecao === para ? [m.id] : [])))
  // O registro que outra herança acabou de trazer ao commit ainda tem o valor antigo desta.
  const todas = mudancas.map(mudanca => {
    const { colecao, id, depois } = mudanca
    const dono = colecao === para && depois && donos.get(donoDe(heranca, id, depois))
    return dono ? { ...mudanca, depois: comValor(depois, campo, herdadoDe(dono, heranca, depois)) } : mudanca
  })
  const deles = yield {
    colecao: caminhoDaColecao(ambiente, para),
    filtros: [[por, 'in', [...donos.keys()]], ...doDiaEmDiante(heranca)],
    ordem: [],
    semLimite: true,
  }
  for (const { id, texto } of deles) {
    if (tocados.has(id)) continue
    const antes: DadosCrus = JSON.parse(texto)
    const depois = comValor(antes, campo, herdadoDe(donos.get(donoDe(heranca, id, antes))!, heranca, antes))
    if (depois !== antes) todas.push({ colecao: para, id, antes, depois })
  }
  return todas
}

/**
 * O mesmo armazém, em que cada registro traz consigo o que herda do seu dono: as regras de acesso decidem com o que
 * está no próprio registro, sem procurar o dono a cada leitura.
 */
export function comHerancas(armazem: Armazem, herancas: readonly Heranca[]): Armazem {
  const envolvidas = new Set(herancas.flatMap(({ de, para }) => [de, para]))
  return comOutraGravacao(armazem, (gravacao, opcoes) => {
    const herda = gravacao.escritas.some(({ caminho }) =>
      envolvidas.has(lugarDaColecao(colecaoDoDocumento(caminho)).colecao),
    )
    const antes = opcoes?.completar
    if (!herda && !antes) return armazem.gravar(gravacao, opcoes)
    function* completar(commits: MudancasDoAmbiente[]): Perguntas<MudancasDoAmbiente[]> {
      // O que outro já acrescenta à gravação também herda.
      const herdadas = yield* umPorUm(antes ? yield* antes(commits) : commits, herancas, herdar)
      // Espalhar pode tocar milhares de registros: só depois de se saber que a gravação é aceita.
      yield* conferirSo(gravacao, opcoes)(herdadas) ?? []
      return yield* umPorUm(herdadas, herancas, espalhar)
    }
    return armazem.gravar(gravacao, { ...opcoes, completar, conferir: undefined })
  })
}

/** Os donos de cada coleção de que se herda, só com o que deles se herda e o que isso já valeu. */
async function lerDonos(banco: Banco, ambiente: string, herancas: readonly Heranca[], andamento: Andamento) {
  const donos = new Map<string, Map<unknown, DadosCrus>>()
  for (const { de } of herancas) {
    if (donos.has(de)) continue
    const campos = herancas.filter(heranca => heranca.de === de).map(({ valor }) => valor)
    const dela = new Map<unknown, DadosCrus>()
    for await (const registros of porPartes(banco, caminhoDaColecao(ambiente, de), andamento))
      for (const { id, texto } of registros) dela.set(id, copiado(JSON.parse(texto), { campos, lembra: campos }))
    donos.set(de, dela)
  }
  return donos
}

/** Só se grava o registro a que o campo falta, ou que tem outro: gravar todos é o que demora. */
async function preencherNoAmbiente(
  banco: Banco,
  ambiente: string,
  para: string,
  herancas: readonly Heranca[],
  andamento: Andamento,
): Promise<void> {
  const colecao = caminhoDaColecao(ambiente, para)
  if (!(await banco.contar(colecao))) return
  const donos = await lerDonos(banco, ambiente, herancas, andamento)
  const comOHerdado = (id: string, guardado: DadosCrus): DadosCrus =>
    herancas.reduce((registro, heranca) => {
      const dono = donos.get(heranca.de)!.get(donoDe(heranca, id, registro))
      return dono ? comValor(registro, heranca.campo, herdadoDe(dono, heranca, registro)) : registro
    }, guardado)
  for await (const registros of porPartes(banco, colecao, andamento)) {
    const lote = banco.lote()
    for (const { id, texto } of registros) {
      const dados: DadosCrus = JSON.parse(texto)
      // Gravar de novo, sem mudar nada, já traz o campo.
      if (comOHerdado(id, dados) !== dados) lote.mesclar(`${colecao}/${id}`, {})
    }
    await banco.escrever(lote)
  }
}

/** Os registros de antes de uma herança ser declarada ganham o campo antes de o servidor atender alguém. */
export async function preencherHerancas(
  banco: Banco,
  todas: readonly Heranca[],
  andamento = new Andamento(),
): Promise<void> {
  const herancas = todas.filter(({ soAoGravar }) => !soAoGravar)
  for (const para of new Set(herancas.map(heranca => heranca.para))) {
    const declaradas = herancas.filter(heranca => heranca.para === para)
    const regra = declaradas.map(({ para: _, ...declarada }) => JSON.stringify(declarada)).join('\n')
    await fazerPelaNota(banco, `herancas/${para}`, { regra }, async () => {
      for (const { id } of await banco.buscar('orgs')) await preencherNoAmbiente(banco, id, para, declaradas, andamento)
    })
  }
}
