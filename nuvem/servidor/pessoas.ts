import { type Ator, DOCUMENTO_DOS_PADROES, lerConta, montarAtor } from '@/sessao/permissoes/ator'
import { idsDosGrupos } from '@/sessao/permissoes/perfil'
import type { Grupo, PerfilDeUsuario } from '@/sessao/tipos'
import type { TabelaDeAcesso } from '../comum/acesso'
import { ErroDaNuvem } from '../comum/erros'
import { CONTAS, type Conta } from './contas/contas'
import type { Equipe } from './contas/equipe'
import type { ConteudoDoToken } from './contas/tokens'
import type { Espelho, Espelhos } from './espelhos'

export type Tabela = TabelaDeAcesso<Ator>

const GUARDAR_SEM_USO_MS = 60_000

/** Uma pessoa num ambiente, com o que ela pode sempre em dia: perfil, grupos e conta entram por commits. */
export class Pessoa {
  ator!: Ator
  readonly ouvintes = new Set<() => void>()
  private usos = 0
  private relogio?: NodeJS.Timeout
  private readonly conta: Espelho
  private readonly perfil?: Espelho
  private readonly grupos?: Espelho
  private readonly padroes?: Espelho
  readonly pronta: Promise<void>

  constructor(
    readonly uid: string,
    readonly ambiente: string,
    private readonly espelhos: Espelhos,
    private readonly equipe: Equipe,
    private readonly aoEsquecer: () => void,
  ) {
    this.conta = espelhos.abrir(`${CONTAS}/${uid}`, this.aoMudar)
    if (ambiente) {
      this.perfil = espelhos.abrir(`orgs/${ambiente}/usuarios/${uid}`, this.aoMudar)
      this.grupos = espelhos.abrir(`orgs/${ambiente}/grupos`, this.aoMudar)
      this.padroes = espelhos.abrir(`orgs/${ambiente}/${DOCUMENTO_DOS_PADROES}`, this.aoMudar)
    }
    this.pronta = Promise.all(this.abertos.map(e => e.pronto)).then(() => this.montar())
  }

  private get abertos(): Espelho[] {
    return [this.conta, this.perfil, this.grupos, this.padroes].filter(e => e !== undefined)
  }

  private readonly aoMudar = (): void => {
    if (!this.ator) return
    this.montar()
    for (const ouvinte of this.ouvintes) ouvinte()
  }

  private montar(): void {
    const conta = this.conta.dados as unknown as Conta | null
    const perfil = this.perfil?.dados as unknown as PerfilDeUsuario | null | undefined
    const grupos = idsDosGrupos(perfil).flatMap(id => {
      const dados = this.grupos?.docs.get(id)
      return dados ? [{ ...dados, id } as Grupo] : []
    })
    this.ator = montarAtor({
      conta: lerConta({
        uid: this.uid,
        email: conta?.emailVerificado ? conta.email : null,
        anonima: conta?.anonima ?? true,
        marcas: conta?.desativada ? {} : (conta?.marcas ?? {}),
        daEquipe: !!conta && !conta.desativada && this.equipe.atende(conta, this.ambiente),
      }),
      orgId: this.ambiente,
      perfil: conta && !conta.desativada ? (perfil ?? null) : null,
      grupos,
      padroesDasAcoes: this.padroes?.dados ?? null,
    })
  }

  usar(): this {
    this.usos++
    clearTimeout(this.relogio)
    return this
  }

  soltar(): void {
    if (--this.usos > 0) return
    this.relogio = setTimeout(() => this.esquecer(), GUARDAR_SEM_USO_MS)
    this.relogio.unref()
  }

  esquecer(): void {
    clearTimeout(this.relogio)
    for (const espelho of this.abertos) this.espelhos.fechar(espelho, this.aoMudar)
    this.aoEsquecer()
  }
}

export class Pessoas {
  private readonly conhecidas = new Map<string, Pessoa>()
  constructor(
    private readonly espelhos: Espelhos,
    readonly equipe: Equipe,
  ) {}

  /** Quem usa a pessoa chama `soltar` no fim. */
  async obter(quem: ConteudoDoToken, ambientePedido?: string): Promise<Pessoa> {
    const ambiente = this.ambienteDe(quem, ambientePedido)
    const chave = `${quem.uid} ${ambiente}`
    let pessoa = this.conhecidas.get(chave)
    if (!pessoa) {
      pessoa = new Pessoa(quem.uid, ambiente, this.espelhos, this.equipe, () => this.conhecidas.delete(chave))
      pessoa.pronta.catch(() => this.conhecidas.delete(chave))
      this.conhecidas.set(chave, pessoa)
    }
    pessoa.usar()
    await pessoa.pronta
    return pessoa
  }

  private ambienteDe(quem: ConteudoDoToken, pedido: string | undefined): string {
    const proprio = typeof quem.marcas.orgId === 'string' ? quem.marcas.orgId : ''
    if (pedido === undefined || pedido === proprio) return proprio
    if (this.equipe.atende(quem, pedido)) return pedido
    // Quem ainda não foi posto num ambiente conhece o padrão só de nome: entra, mas não lê nada nele.
    if (!proprio) return ''
    throw new ErroDaNuvem('permission-denied', 'Esta conta não pertence a este ambiente.')
  }
}
