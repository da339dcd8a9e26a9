import { setImmediate as proximaVolta } from 'node:timers/promises'
import {
  type MudancaDeDocumento,
  type OutroRegistro,
  ocultosDoDocumento,
  type Procura,
  podeEscrever,
  procuraPorId,
  regraDaColecao,
  semOPassadoOculto,
  type TabelaDeAcesso,
  vereditoDaLeitura,
} from '../comum/acesso'
import { SO_DO_SERVIDOR } from '../comum/anteriores'
import { caminhoDaColecao, colecaoDoDocumento, idDoCaminho, lugarDaColecao } from '../comum/caminhos'
import { CAMPO_ID, type ConsultaCrua, camposSeTocam, type Filtro, passaNosFiltros } from '../comum/consulta'
import { ErroDaNuvem, erroDoDocumento } from '../comum/erros'
import type { Escrita, Gravacao, Leitura } from '../comum/escrita'
import { passadosMudados } from '../comum/mudanca'
import { type DadosCrus, ehMapa } from '../comum/valores'
import { Abertos, bytesDe } from './armazem/abertos'
import type {
  Armazem,
  DocumentoGuardado,
  Mudanca,
  MudancasDoAmbiente,
  Perguntas,
  ResultadoDaGravacao,
} from './armazem/porta'
import { consultaDoDocumento } from './banco'
import { recusaDosCompridos } from './camposCurtos'
import { rastroDoErro } from './falhas'
import { conferirComOutros } from './outrosRegistros'
import type { Ator, Salas } from './salas'
import { recusarTextosCompridos } from './textosCompridos'

export interface QuemPede {
  readonly ambiente: string
  readonly ator: Ator
  /** Uma conta anônima que nenhum ambiente acolheu. */
  readonly estranha?: boolean
}

export interface LeituraPermitida {
  linhas: Filtro[]
  ocultos: readonly string[]
  /** Dizer só o que mudou contaria ids de documentos que esta pessoa não vê. */
  aceitaDiferenca: boolean
}

/** Muda quando a mesma consulta passa a mostrar outras linhas ou outros campos a esta pessoa. */
export const marcaDaLeitura = ({ linhas, ocultos }: LeituraPermitida): string =>
  linhas.length || ocultos.length ? JSON.stringify([linhas, ocultos]) : ''

const negado = (caminho: string, oQue: string): ErroDaNuvem =>
  erroDoDocumento('permission-denied', `Seu acesso não permite ${oQue}.`, caminho)

const semCampo = (dados: DadosCrus, [campo, ...resto]: string[]): DadosCrus => {
  const { [campo!]: valor, ...outros } = dados
  if (resto.length && Array.isArray(valor))
    return { ...dados, [campo!]: valor.map(item => (ehMapa(item) ? semCampo(item, resto) : item)) }
  if (!resto.length || !ehMapa(valor)) return outros
  return { ...dados, [campo!]: semCampo(valor, resto) }
}
export const semOcultos = (dados: DadosCrus, ocultos: readonly string[]): DadosCrus =>
  semOPassadoOculto(
    ocultos.reduce((doc, campo) => semCampo(doc, campo.split('.')), dados),
    ocultos,
  )

function comCampo(dados: DadosCrus, de: DadosCrus, [campo, ...resto]: string[]): DadosCrus {
  if (!Object.hasOwn(de, campo!)) return dados
  const valor = de[campo!]
  const atual = dados[campo!]
  // Sem ver cada item por inteiro, não se sabe qual é qual: a lista só muda nas mãos de quem a vê toda.
  if (!resto.length || Array.isArray(valor)) return { ...dados, [campo!]: valor }
  if (!ehMapa(valor)) return dados
  return { ...dados, [campo!]: comCampo(ehMapa(atual) ? atual : {}, valor, resto) }
}

/** O texto JSON do documento como esta pessoa pode vê-lo. */
export const textoParaQuemLe = ({ id, texto }: DocumentoGuardado, { ocultos }: LeituraPermitida): string =>
  ocultos.length ? JSON.stringify(semOcultos(JSON.parse(texto), ocultosDoDocumento(ocultos, id))) : texto

/**
 * A consulta como se faz ao banco em nome desta pessoa. Tirar depois o que não é dela não basta: quem fica de fora de um
 * limite diz como se compara com quem entrou.
 */
export const soAsLinhas = (consulta: ConsultaCrua, { linhas }: LeituraPermitida): ConsultaCrua =>
  linhas.length ? { ...consulta, filtros: [...consulta.filtros, ...linhas] } : consulta

const TENTATIVAS = 5
const LIDOS_JUNTOS = 6
/** Nenhum documento a tem: a transação que a traz recomeça. */
const VERSAO_NENHUMA = -1
const DIZEM_SE_EXISTE: ReadonlySet<string> = new Set(['already-exists', 'not-found'])

/** Uma regra lê o registro como a tela o escreve: o que a faz tropeçar não tem essa forma, e repetir não adianta. */
function pelaRegra<T>(caminho: string, regra: () => T): T {
  try {
    return regra()
  } catch (erro) {
    if (erro instanceof ErroDaNuvem) throw erro
    console.error(`[acesso] a regra de ${colecaoDoDocumento(caminho)} não leu um registro: ${rastroDoErro(erro)}`)
    throw erroDoDocumento('invalid-argument', 'O registro não está na forma esperada', caminho)
  }
}

/** A única passagem entre o que as pessoas pedem e o armazém. */
export class Acesso {
  readonly #recusarCompridos: ReturnType<typeof recusaDosCompridos>

  constructor(
    private readonly tabela: TabelaDeAcesso<Ator>,
    readonly armazem: Armazem,
    private readonly juntar?: Salas['juntar'],
  ) {
    this.#recusarCompridos = recusaDosCompridos(tabela)
  }

  leitura({ ambiente, ator }: QuemPede, consulta: ConsultaCrua): LeituraPermitida {
    const doAmbiente = lugarDaColecao(consulta.colecao).ambiente
    const regra = regraDaColecao(this.tabela, consulta.colecao)
    const veredito = vereditoDaLeitura(regra, ator, consulta)
    if ((doAmbiente && doAmbiente !== ambiente) || !veredito.pode) throw negado(consulta.colecao, 'ler estes registros')
    const { linhas, ocultos } = veredito
    return { linhas, ocultos, aceitaDiferenca: !regra!.linhas?.(ator, false).length && !procuraPorId(consulta) }
  }

  async contar(quem: QuemPede, consulta: ConsultaCrua): Promise<number> {
    return this.armazem.contar(soAsLinhas(consulta, this.leitura(quem, consulta)))
  }

  async gravar(quem: QuemPede, pedida: Gravacao): Promise<ResultadoDaGravacao> {
    for (const escrita of pedida.escritas)
      if (escrita.op !== 'apagar')
        recusarTextosCompridos(escrita.dados, regraDaColecao(this.tabela, colecaoDoDocumento(escrita.caminho))?.longos)
    const gravacao = { ...pedida, escritas: pedida.escritas.map(escrita => this.assinada(quem, escrita)) }
    for (const { caminho } of gravacao.escritas) this.conferirLugar(quem, caminho)
    const feitaEmMs = Date.now() - Math.max(0, pedida.esperouMs ?? 0)
    if (pedida.leituras) gravacao.leituras = await this.soAsQueVe(quem, pedida.leituras)
    for (let tentativa = 1; ; tentativa++) {
      const pronta = await this.comOGuardado(quem, gravacao)
      try {
        return await this.armazem.gravar(pronta, {
          autor: quem.ator,
          limitada: true,
          conferir: commits =>
            conferirComOutros(commits, (ambiente, mudanca, ...perguntas) =>
              this.conferirMudanca(quem, ambiente, { ...mudanca, feitaEmMs }, ...perguntas),
            ),
          completar: commits => this.comOQueSeJunta(quem, pedida, commits),
        })
      } catch (erro) {
        // Só as leituras que nós acrescentamos podem ter envelhecido por acaso; a transação da página, ela repete.
        const tentarDeNovo = pronta !== gravacao && erro instanceof ErroDaNuvem && erro.code === 'aborted'
        if (!tentarDeNovo || tentativa === TENTATIVAS) throw await this.semContarOQueExiste(quem, gravacao, erro)
      }
    }
  }

  private *comOQueSeJunta(
    { ator }: QuemPede,
    { escritas }: Gravacao,
    commits: MudancasDoAmbiente[],
  ): Perguntas<MudancasDoAmbiente[]> {
    if (!this.juntar) return commits
    const completos: MudancasDoAmbiente[] = []
    for (const commit of commits) {
      const juntas = yield* this.juntar(ator, commit, escritas)
      completos.push({ ...commit, mudancas: [...commit.mudancas, ...juntas] })
    }
    return completos
  }

  /** Se o documento não existe ou é de outra pessoa, sem dizer qual dos dois; para quem lê todos, nunca. */
  private async estaForaDaVista(quem: QuemPede, caminho: string): Promise<boolean> {
    const consulta = consultaDoDocumento(caminho)
    const { linhas } = this.leitura(quem, consulta)
    const id = idDoCaminho(caminho)
    if (linhas.every(linha => linha[0] === CAMPO_ID && passaNosFiltros([linha], { id, dados: {} }))) return false
    return (await this.contar(quem, consulta)) === 0
  }

  /** Deixa passar os outros entre um documento e o seguinte: uma gravação pode citar centenas. */
  private async lerSemPressa(caminho: string, abertos: Abertos): Promise<DocumentoGuardado | null> {
    await proximaVolta()
    const [atual = null] = (await this.armazem.consultar(consultaDoDocumento(caminho))).docs
    if (atual) abertos.abrir(bytesDe([atual]))
    return atual
  }

  /** A versão de um documento diz se ele existe: o que a pessoa não vê vale, para ela, como um que não existe. */
  private async soAsQueVe(quem: QuemPede, leituras: readonly Leitura[]): Promise<Leitura[]> {
    const vistas: Leitura[] = []
    const abertos = new Abertos()
    for (const [caminho, versao] of leituras) {
      // Lida antes: um documento seu que nasça entre as duas perguntas ainda faz a transação recomeçar.
      const filtrada = this.leitura(quem, consultaDoDocumento(caminho)).linhas.length > 0
      const atual = filtrada ? await this.lerSemPressa(caminho, abertos) : null
      if (!filtrada || !(await this.estaForaDaVista(quem, caminho))) vistas.push([caminho, versao])
      else vistas.push([caminho, versao === 0 ? (atual?.versao ?? 0) : VERSAO_NENHUMA])
    }
    return vistas
  }

  /** "Já existe" e "não existe" são respostas para quem pode ler; os outros ouvem a mesma recusa nos dois casos. */
  private async semContarOQueExiste(quem: QuemPede, { escritas }: Gravacao, erro: unknown): Promise<unknown> {
    if (!(erro instanceof ErroDaNuvem) || !DIZEM_SE_EXISTE.has(erro.code)) return erro
    const culpada = escritas.find(({ caminho }) => erro.message.includes(`/${caminho})`))
    if (!culpada) return erro
    const alheio = await this.estaForaDaVista(quem, culpada.caminho).catch(() => true)
    return alheio ? negado(culpada.caminho, 'fazer esta gravação') : erro
  }

  /** O que se recusa sem ir ao banco. */
  private conferirLugar({ ambiente, estranha }: QuemPede, caminho: string): void {
    const doAmbiente = lugarDaColecao(colecaoDoDocumento(caminho)).ambiente
    if (doAmbiente && doAmbiente !== ambiente) throw negado(caminho, 'mexer em outro ambiente')
    if (estranha || !regraDaColecao(this.tabela, colecaoDoDocumento(caminho)))
      throw negado(caminho, 'fazer esta gravação')
  }

  private conferirMudanca(
    { ator }: QuemPede,
    ambiente: string,
    mudanca: Mudanca & MudancaDeDocumento,
    outro: OutroRegistro,
    procurar: Procura,
  ): void {
    const colecao = caminhoDaColecao(ambiente, mudanca.colecao)
    const regra = regraDaColecao(this.tabela, colecao)
    const ocultos = mudanca.antes ? ocultosDoDocumento(regra?.ocultos?.(ator) ?? [], mudanca.id) : []
    const mexeuNoOculto =
      ocultos.length > 0 &&
      mudanca.depois !== null &&
      (JSON.stringify(soOcultos(mudanca.antes!, ocultos)) !== JSON.stringify(soOcultos(mudanca.depois, ocultos)) ||
        passadosMudados(mudanca).some(campo => ocultos.some(oculto => camposSeTocam(campo, oculto))))
    const caminho = `${colecao}/${mudanca.id}`
    // Antes da regra: é ela que lê o que se escreveu neles.
    this.#recusarCompridos(ambiente, mudanca)
    if (mexeuNoOculto || !pelaRegra(caminho, () => podeEscrever(regra, ator, mudanca, outro, procurar)))
      throw negado(caminho, 'fazer esta gravação')
  }

  private assinada({ ator }: QuemPede, escrita: Escrita): Escrita {
    if (escrita.op === 'apagar') return escrita
    const { assina, lembra } = regraDaColecao(this.tabela, colecaoDoDocumento(escrita.caminho)) ?? {}
    if (!assina && !lembra) return escrita
    const assinados = assina?.(ator, escrita.dados) ?? {}
    // Nem por dentro ("campo.parte") se mexe no que é o servidor que escreve.
    const doServidor = new Set([...Object.keys(assinados), ...(lembra ? SO_DO_SERVIDOR : [])])
    const pedidos = Object.entries(escrita.dados).filter(([campo]) => !doServidor.has(campo.split('.')[0]!))
    return { ...escrita, dados: { ...Object.fromEntries(pedidos), ...assinados } }
  }

  /** A escrita por cima do que está guardado; nulo quando não depende dele. */
  private sobreOGuardado({ ator }: QuemPede, escrita: Escrita): ((antes: DadosCrus | null) => Escrita) | null {
    if (escrita.op === 'apagar') return null
    const regra = regraDaColecao(this.tabela, colecaoDoDocumento(escrita.caminho))
    const { junta } = regra ?? {}
    if (junta) return antes => ({ ...escrita, dados: pelaRegra(escrita.caminho, () => junta(antes, escrita.dados)) })
    // Quem troca um documento inteiro sem ver todos os campos não apaga os que não vê.
    const ocultos =
      escrita.op === 'gravar' ? ocultosDoDocumento(regra?.ocultos?.(ator) ?? [], idDoCaminho(escrita.caminho)) : []
    if (!ocultos.length) return null
    return antes => {
      if (!antes) return escrita
      const dados = ocultos.reduce(
        (doc, campo) => comCampo(doc, antes, campo.split('.')),
        semOcultos(escrita.dados, ocultos),
      )
      return { ...escrita, dados }
    }
  }

  private async comOGuardado(quem: QuemPede, gravacao: Gravacao): Promise<Gravacao> {
    const leituras: Leitura[] = []
    const abertos = new Abertos()
    const completa = async (escrita: Escrita): Promise<Escrita> => {
      const completar = this.sobreOGuardado(quem, escrita)
      if (!completar) return escrita
      const atual = await this.lerSemPressa(escrita.caminho, abertos)
      leituras.push([escrita.caminho, atual?.versao ?? 0])
      return completar(atual ? (JSON.parse(atual.texto) as DadosCrus) : null)
    }
    const escritas: Escrita[] = []
    for (let i = 0; i < gravacao.escritas.length; i += LIDOS_JUNTOS)
      escritas.push(...(await Promise.all(gravacao.escritas.slice(i, i + LIDOS_JUNTOS).map(completa))))
    return leituras.length ? { ...gravacao, escritas, leituras: [...(gravacao.leituras ?? []), ...leituras] } : gravacao
  }
}

const soOcultos = (dados: DadosCrus, ocultos: readonly string[]): DadosCrus =>
  ocultos.reduce<DadosCrus>((so, campo) => comCampo(so, dados, campo.split('.')), {})
