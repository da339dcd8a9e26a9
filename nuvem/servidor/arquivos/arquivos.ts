import { createHash, randomBytes } from 'node:crypto'
import { accessSync, constants, createWriteStream, existsSync, mkdtempSync, rmSync } from 'node:fs'
import { mkdir, open, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Readable, Transform } from 'node:stream'
import { buffer } from 'node:stream/consumers'
import { pipeline } from 'node:stream/promises'
import {
  type EspecieDeArquivo,
  lugarDoArquivo,
  type OndeSeCita,
  type RegistroExigido,
  type RegraDeArquivos,
  regraDoArquivo,
  UM_MEGA,
} from '../../comum/arquivos'
import { caminhoDaColecao } from '../../comum/caminhos'
import { CAMPO_ID, type Filtro } from '../../comum/consulta'
import { ErroDaNuvem } from '../../comum/erros'
import { type MetadadosDoArquivo, rotaDoArquivo } from '../../comum/rotas'
import { Instante } from '../../comum/valores'
import { paraQuemEnvia } from '../armazem/discoCheio'
import type { Banco } from '../banco'
import { criarPasta, darNome, PARCIAL } from '../noDisco'
import type { Ator, Salas } from '../salas'
import { assinar, assinaturaConfere, idDoResumo } from '../segredos'
import { contarNoEspaco, recontarEspaco } from './espaco'
import { reconhecer } from './especies'
import { type ArquivoGuardado, GUARDADOS } from './guardado'
import { enviosSemUso, semCitacao } from './semUso'

const INICIO_DO_ARQUIVO = 1_024
const ENVIO_MAIS_LONGO_MS = 86_400_000
// Um arquivo que se dissesse script rodaria na página: a política dela aceita os que vêm deste endereço.
const TIPO_DITO = /^(?!.*script)[\w.+-]{1,60}\/[\w.+-]{1,100}$/i
const NOMES: Record<EspecieDeArquivo, string> = { pdf: 'PDF', imagem: 'imagem', audio: 'áudio', video: 'vídeo' }

export interface EnvioDeArquivo {
  caminho: string
  bytes: Readable | Uint8Array
  /** O tipo que o navegador disse; os bytes mandam mais. */
  tipo?: string
  porUid?: string | null
}

const naoExiste = () => new ErroDaNuvem('storage/object-not-found', 'O arquivo não existe mais.')
export const semAcesso = () => new ErroDaNuvem('storage/unauthorized', 'Seu acesso não permite mexer neste arquivo.')
const jaGuardado = () =>
  new ErroDaNuvem('storage/unauthorized', 'Este arquivo já foi guardado, e não se troca nem se apaga.')

export const metadados = ({ caminho, tamanho, tipo, criadoEm }: ArquivoGuardado): MetadadosDoArquivo => ({
  caminho,
  tamanho,
  tipo,
  criadoEm: criadoEm.toMillis(),
})

/** Os bytes ficam no disco, na pasta do ambiente; o que se sabe deles, no banco, que diz quais valem. */
export class Arquivos {
  private readonly pasta: string

  constructor(
    private readonly banco: Banco,
    private readonly salas: Pick<Salas, 'acesso' | 'arquivos' | 'classificarArquivo'>,
    private readonly chave: Uint8Array,
    dados: string | null,
  ) {
    this.pasta = dados ? join(dados, 'arquivos') : mkdtempSync(join(tmpdir(), 'arquivos-'))
    // Uma cópia reposta por outro usuário: o banco abriria, e nenhuma foto entraria nem se veria.
    if (existsSync(this.pasta)) accessSync(this.pasta, constants.R_OK | constants.W_OK | constants.X_OK)
    this.fechar = dados ? () => {} : () => rmSync(this.pasta, { recursive: true, force: true })
  }
  readonly fechar: () => void

  // ---- Para o código do servidor

  async ler(caminho: string): Promise<ArquivoGuardado> {
    const guardado = await this.banco.ler<ArquivoGuardado>(this.ficha(caminho))
    if (!guardado) throw naoExiste()
    return guardado
  }

  guardar(envio: EnvioDeArquivo, regra?: RegraDeArquivos<Ator>): Promise<ArquivoGuardado> {
    return this.receberEGuardar(envio, regra).catch(erro => {
      throw paraQuemEnvia(erro)
    })
  }

  private async receberEGuardar(envio: EnvioDeArquivo, regra?: RegraDeArquivos<Ator>): Promise<ArquivoGuardado> {
    const { caminho, porUid = null } = envio
    const { ambiente } = lugarDoArquivo(caminho)
    // Sem maiúsculas: um pen drive toma "aB" e "Ab" pelo mesmo nome, e a cópia que por lá passa perderia fotos.
    const versao = randomBytes(18).toString('hex')
    const destino = this.noDisco(ambiente, versao)
    await criarPasta(join(destino, '..'))
    const anotacao = await this.anotarChegada(ambiente, versao, caminho)
    const { tamanho, inicio, resumo } = await this.receber(
      envio.bytes,
      destino,
      regra?.maximo ?? Number.POSITIVE_INFINITY,
    ).catch(async erro => {
      await rm(destino, { force: true })
      await rm(anotacao, { force: true })
      throw erro
    })
    const achado = reconhecer(inicio)
    if (regra?.especies && (!achado || !regra.especies.includes(achado.especie))) {
      await rm(destino)
      await rm(anotacao)
      const aceitas = regra.especies.map(e => NOMES[e]).join(' ou ')
      throw new ErroDaNuvem('storage/invalid-argument', `Aqui só entra ${aceitas}.`)
    }
    const dito = envio.tipo && TIPO_DITO.test(envio.tipo) ? envio.tipo : 'application/octet-stream'
    const guardado: ArquivoGuardado = {
      caminho,
      tamanho,
      tipo: achado?.tipo ?? dito,
      abreNaPagina: achado !== null,
      versao,
      resumo,
      criadoEm: Instante.agora(),
      porUid,
    }
    const jaEstava = await this.trocarFicha(caminho, guardado, atual => !atual || !regra)
    if (jaEstava) await rm(destino)
    await rm(anotacao, { force: true })
    if (jaEstava && jaEstava.resumo !== resumo) throw jaGuardado()
    return jaEstava ?? guardado
  }

  async apagar(caminho: string): Promise<void> {
    await this.trocarFicha(caminho, null)
  }

  /** Tudo o que está sob a pasta, em qualquer profundidade. */
  async listar(pasta: string): Promise<ArquivoGuardado[]> {
    const { ambiente } = lugarDoArquivo(`${pasta}/x`)
    return this.banco.buscar<ArquivoGuardado>(caminhoDaColecao(ambiente, GUARDADOS), {
      filtros: [
        ['caminho', '>', `${pasta}/`],
        // "0" é o caractere logo depois de "/".
        ['caminho', '<', `${pasta}0`],
      ],
      ordem: [['caminho', 'asc']],
    })
  }

  /** Um banco reposto de uma cópia de segurança pode falar de bytes que a pasta já não tem. */
  async abrir({ caminho, versao }: ArquivoGuardado, trecho?: { start: number; end: number }): Promise<Readable> {
    const aberto = await open(this.noDisco(lugarDoArquivo(caminho).ambiente, versao)).catch(erro => {
      throw erro.code === 'ENOENT' ? naoExiste() : erro
    })
    return aberto.createReadStream(trecho)
  }

  /**
   * Endereço que abre o arquivo sem conta: vale enquanto estes bytes existirem, porque fica guardado nos registros, ou
   * só até o momento dado. Quem troca ou apaga o arquivo derruba os endereços dele.
   */
  endereco({ caminho, versao }: ArquivoGuardado, ate?: Date): string {
    const prazo = ate ? String(ate.getTime()) : ''
    const parametros = new URLSearchParams({
      ...(prazo ? { ate: prazo } : {}),
      s: this.assinatura(caminho, versao, prazo),
    })
    return `${rotaDoArquivo(caminho)}?${parametros}`
  }

  enderecoVale({ caminho, versao }: ArquivoGuardado, assinatura: string, prazo: string): boolean {
    if (prazo && !(Number(prazo) > Date.now())) return false
    return assinaturaConfere(this.chave, `${caminho}\n${versao}\n${prazo}`, assinatura)
  }

  private assinatura(caminho: string, versao: string, prazo: string): string {
    return assinar(this.chave, `${caminho}\n${versao}\n${prazo}`)
  }

  recontarEspaco(ambiente: string): Promise<void> {
    return recontarEspaco(this.banco, ambiente, this.salas.classificarArquivo)
  }

  /** Do envio que caiu no meio ficam os bytes, ou parte deles; com o ambiente "", nas pastas da plataforma. */
  async varrerInterrompidos(ambiente: string, agora: number): Promise<void> {
    const chegando = this.pastaDe(ambiente, 'chegando')
    for (const versao of await readdir(chegando).catch(() => [])) {
      const anotacao = join(chegando, versao)
      const bytes = this.noDisco(ambiente, versao)
      const feita = await stat(anotacao).catch(() => null)
      if (!feita || feita.mtimeMs > agora - ENVIO_MAIS_LONGO_MS) continue
      // Uma queda de energia pode deixar a anotação em branco.
      const ficha = await readFile(anotacao, 'utf8')
      if (ficha && (await this.banco.ler<ArquivoGuardado>(ficha))?.versao !== versao) await rm(bytes, { force: true })
      await rm(bytes + PARCIAL, { force: true })
      await rm(anotacao)
    }
  }

  /**
   * Tira do disco os envios das páginas que com certeza ninguém usa; com o ambiente "", os das pastas da plataforma. Para o
   * saber, lê tudo o que o ambiente guarda.
   */
  async varrerSemUso(ambiente: string, agora: number): Promise<void> {
    const regras = this.salas.arquivos
    const daqui = (nome: string) => nome.startsWith('/') === !ambiente
    const suspeitos: ArquivoGuardado[] = []
    for (const [pasta, regra] of Object.entries(regras)) {
      if (!regra.citadosEm || !daqui(pasta)) continue
      const raiz = ambiente ? `orgs/${ambiente}/` : 'plataforma'
      const daRegra = (await this.listar(raiz + pasta)).filter(
        ({ caminho }) => regraDoArquivo(regras, lugarDoArquivo(caminho)) === regra,
      )
      suspeitos.push(...(await enviosSemUso(this.banco, ambiente, regra.citadosEm, daRegra, agora)))
    }
    const todas = Object.keys(this.salas.acesso)
      .filter(daqui)
      .map(colecao => colecao.replace(/^\//, ''))
      .filter(colecao => !colecao.includes('/'))
    // A lista da pasta só poupa trabalho: outra sala pode citar o arquivo sem ter entrado nela.
    const semUso = new Set(await semCitacao(this.banco, ambiente, todas, suspeitos))
    for (const guardado of suspeitos)
      if (semUso.has(guardado))
        await this.trocarFicha(guardado.caminho, null, atual => atual?.versao === guardado.versao)
      else await this.banco.atualizar(this.ficha(guardado.caminho), { usadoPorOutros: true })
  }

  // ---- Para quem pede

  async regraPara(quem: Ator, caminho: string, oQue: 'le' | 'escreve'): Promise<RegraDeArquivos<Ator>> {
    const lugar = lugarDoArquivo(caminho)
    const regra = regraDoArquivo(this.salas.arquivos, lugar)
    if (!regra || (lugar.ambiente && lugar.ambiente !== quem.orgId) || !regra[oQue](quem, caminho)) throw semAcesso()
    const exigido = regra.exige?.(quem, caminho)
    if (exigido && !(await this.existeUm(lugar.ambiente, [exigido].flat()))) throw semAcesso()
    if (oQue === 'le' && regra.soComQuemLe && !(await this.leQuemOCita(quem, caminho, regra.soComQuemLe)))
      throw semAcesso()
    return regra
  }

  private async leQuemOCita(quem: Ator, caminho: string, onde: readonly OndeSeCita[]): Promise<boolean> {
    const partes = caminho.split('/')
    const exigidos: RegistroExigido[] = []
    for (const { colecao, campo = CAMPO_ID, parte } of onde) {
      const regra = this.salas.acesso[colecao]
      if (!regra?.le(quem)) continue
      const linhas = regra.linhas?.(quem, campo === CAMPO_ID) ?? []
      if (!linhas.length) return true
      // A última parte é o nome do arquivo.
      const citado = parte === undefined ? caminho : partes.slice(0, -1)[parte]
      const suas = regra.suas?.(quem)
      const queOCita: Filtro = [campo, '==', citado ?? '']
      exigidos.push({ colecao, grupos: [linhas, ...(suas ? [[suas]] : [])].map(filtros => [queOCita, ...filtros]) })
    }
    const guardado = await this.banco.ler<ArquivoGuardado>(this.ficha(caminho))
    // Quem ainda tem o arquivo por mandar pergunta primeiro se ele já chegou.
    return !guardado || guardado.porUid === quem.uid || this.existeUm(lugarDoArquivo(caminho).ambiente, exigidos)
  }

  /** Uma página só desfaz um envio seu, que nenhum registro cita ainda: o que já serve a alguém fica. */
  async desfazerEnvio(
    { uid }: Ator,
    caminho: string,
    { umaVez, citadosEm }: Pick<RegraDeArquivos<Ator>, 'umaVez' | 'citadosEm'>,
  ): Promise<void> {
    const guardado = await this.banco.ler<ArquivoGuardado>(this.ficha(caminho))
    if (!guardado) return
    const { ambiente } = lugarDoArquivo(caminho)
    const podeSair =
      !umaVez &&
      citadosEm &&
      guardado.porUid === uid &&
      (await semCitacao(this.banco, ambiente, citadosEm, [guardado])).length > 0
    if (!podeSair) throw jaGuardado()
    await this.trocarFicha(caminho, null, atual => atual?.versao === guardado.versao)
  }

  async bytesPara(quem: Ator, caminho: string): Promise<Buffer> {
    await this.regraPara(quem, caminho, 'le')
    return buffer(await this.abrir(await this.ler(caminho)))
  }

  private async existeUm(ambiente: string, exigidos: readonly RegistroExigido[]): Promise<boolean> {
    for (const { colecao, grupos } of exigidos)
      for (const filtros of grupos)
        if (await this.banco.contar(caminhoDaColecao(ambiente, colecao), { filtros })) return true
    return false
  }

  // ---- No disco

  private ficha(caminho: string): string {
    return `${caminhoDaColecao(lugarDoArquivo(caminho).ambiente, GUARDADOS)}/${idDoResumo(caminho)}`
  }

  private pastaDe(ambiente: string, dentro: string): string {
    return join(this.pasta, ...(ambiente ? ['orgs', ambiente] : ['plataforma']), dentro)
  }

  private noDisco(ambiente: string, versao: string): string {
    return join(this.pastaDe(ambiente, versao.slice(0, 2)), versao)
  }

  /** Bytes sem ficha não provam nada, porque o banco pode ter vindo de uma cópia antiga. A anotação que ficou, sim. */
  private async anotarChegada(ambiente: string, versao: string, caminho: string): Promise<string> {
    const chegando = this.pastaDe(ambiente, 'chegando')
    const anotacao = join(chegando, versao)
    await mkdir(chegando, { recursive: true, mode: 0o700 })
    await writeFile(anotacao, this.ficha(caminho), { mode: 0o600 }).catch(async erro => {
      // Num disco cheio ficaria em branco, e os celulares tentam a noite toda.
      await rm(anotacao, { force: true })
      throw erro
    })
    return anotacao
  }

  /** Devolve a ficha que ficou no lugar, quando não se podia trocá-la. */
  private async trocarFicha(
    caminho: string,
    nova: ArquivoGuardado | null,
    podeTrocar: (atual: ArquivoGuardado | null) => boolean = () => true,
  ): Promise<ArquivoGuardado | null> {
    const ficha = this.ficha(caminho)
    const { ficou, saiu } = await this.banco.transacao(async t => {
      const atual = await t.ler<ArquivoGuardado>(ficha)
      if (!podeTrocar(atual)) return { ficou: atual, saiu: null }
      if (nova) t.gravar(ficha, nova)
      else if (atual) t.apagar(ficha)
      const depois = nova?.tamanho ?? 0
      const antes = atual?.tamanho ?? 0
      if (nova || atual)
        contarNoEspaco(t, this.salas.classificarArquivo(caminho), depois - antes, Number(!!nova) - Number(!!atual))
      return { ficou: null, saiu: atual }
    })
    // O que não se conseguir tirar do disco é sobra, e não razão para desfazer o que já valeu.
    if (saiu) await rm(this.noDisco(lugarDoArquivo(caminho).ambiente, saiu.versao)).catch(() => {})
    return ficou
  }

  private async receber(bytes: Readable | Uint8Array, destino: string, maximo: number) {
    let tamanho = 0
    let inicio = Buffer.alloc(0)
    const soma = createHash('sha256')
    const contar = new Transform({
      transform(pedaco: Buffer, _, seguir) {
        tamanho += pedaco.length
        soma.update(pedaco)
        if (inicio.length < INICIO_DO_ARQUIVO) inicio = Buffer.concat([inicio, pedaco]).subarray(0, INICIO_DO_ARQUIVO)
        if (tamanho > maximo) {
          const mega = Math.round((maximo / UM_MEGA) * 10) / 10
          seguir(new ErroDaNuvem('storage/invalid-argument', `O arquivo passa de ${mega} MB.`))
        } else seguir(null, pedaco)
      },
    })
    const parcial = destino + PARCIAL
    try {
      const origem = bytes instanceof Uint8Array ? Readable.from([Buffer.from(bytes)]) : bytes
      await pipeline(origem, contar, createWriteStream(parcial, { mode: 0o600 }))
      await darNome(parcial, destino)
    } finally {
      await rm(parcial, { force: true })
    }
    return { tamanho, inicio, resumo: soma.digest('base64url') }
  }
}
