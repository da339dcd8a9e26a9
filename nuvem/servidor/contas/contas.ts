import { randomBytes } from 'node:crypto'
import { novoId } from '../../comum/caminhos'
import { CAMPO_ID, type Filtro } from '../../comum/consulta'
import { ErroDaNuvem } from '../../comum/erros'
import type { ContaDaNuvem, SessaoAberta, SinaisDoAparelho } from '../../comum/rotas'
import { Instante } from '../../comum/valores'
import type { Banco, Lote, Transacao } from '../banco'
import type { Salas } from '../salas'
import { assinar, assinaturaConfere, idDoResumo, resumoDe } from '../segredos'
import { redeDe, Tentativas } from '../tentativas'
import type { Equipe } from './equipe'
import { conferirSenhaNova, guardarSenha, senhaConfere } from './senhas'
import { assinarToken, type ConteudoDoToken, lerToken, type Marcas, NOMES_DO_TOKEN } from './tokens'

export interface Conta {
  uid: string
  email: string | null
  /** Outro endereço com que a mesma conta entra: o de quem tem usuário e também e-mail. */
  apelido?: string | null
  emailVerificado: boolean
  /** A senha de agora criou-a quem provou ler o e-mail da conta: mais ninguém a soube. */
  senhaDeQuemLe?: boolean
  /** A plataforma deu-o a quem administra um cliente: ninguém o provou, mas vale mais do que o que uma empresa digitou. */
  emailDaPlataforma?: boolean
  /** Passa a ser o e-mail da conta quando alguém abrir o link que lá chega: até ali, ainda é de outra. */
  emailPorProvar?: string | null
  anonima: boolean
  desativada: boolean
  marcas: Marcas
  criadaEm: Instante
}

export interface Sessao {
  uid: string
  segredo: string
  provadaEm: Instante
  usadaEm: Instante
  segundoFatorEm?: Instante
}

interface CodigoDeConfirmacao {
  uid: string
  email: string
  venceEm: Instante
  usado?: true
}

/** Coleções da raiz que nenhuma regra de acesso abre: só este arquivo as lê e grava. */
export const CONTAS = 'contas'
export const SESSOES = 'contas_sessoes'
const ENDERECOS = 'contas_enderecos'
const SENHAS = 'contas_senhas'
const CODIGOS = 'contas_codigos'
/** À parte da conta e das sessões: quem sai do sistema não apaga quando esteve nele. */
const ACESSOS = 'contas_acessos'

export const INDICES_DAS_CONTAS = {
  [`/${CONTAS}`]: [['marcas.funcionarioId'], ['emailPorProvar']],
  [`/${SESSOES}`]: [['uid'], ['usadaEm']],
  [`/${CODIGOS}`]: [['venceEm'], ['email']],
}

const MINUTO = 60_000
const DIA = 24 * 60 * MINUTO
const VALIDADE_DO_CODIGO = 3 * DIA
const SESSAO_PARADA = 90 * DIA
const PROVA_RECENTE = 5 * MINUTO

export const enderecoLimpo = (email: string): string => email.normalize('NFC').trim().toLowerCase()
const textoDoSinal = (endereco: string, id: string, senha: string) => `aparelho/${id}/${senha}/${endereco}`
const ENDERECO = /^[^\s@/]{1,64}@[^\s@/]{1,190}$/

const CREDENCIAL_RECUSADA = (frase = 'Usuário ou senha não conferem.') =>
  new ErroDaNuvem('auth/invalid-credential', frase)
const CODIGO_SEM_VALOR = () => new ErroDaNuvem('auth/invalid-action-code', 'Este código já foi usado ou não vale mais.')
export const SESSAO_ENCERRADA = () => new ErroDaNuvem('auth/user-token-expired', 'A sessão terminou. Entre de novo.')

const contaDaNuvem = (c: Conta): ContaDaNuvem => ({
  uid: c.uid,
  email: c.email,
  emailVerificado: c.emailVerificado,
  isAnonymous: c.anonima,
})

export interface NovaConta {
  /** Só para a conta que os dados de exemplo citam. */
  uid?: string
  /** Nulo para quem só entra depois de provar o seu. */
  email: string | null
  apelido?: string | null
  emailPorProvar?: string | null
  senha: string
  emailVerificado?: boolean
  emailDaPlataforma?: boolean
  marcas?: Marcas
}

export interface MudancaNaConta {
  email?: string | null
  apelido?: string | null
  /** O que esperava por ser provado deixa de esperar quando o e-mail muda outra vez. */
  emailPorProvar?: string | null
  emailVerificado?: boolean
  emailDaPlataforma?: boolean
  desativada?: boolean
  marcas?: Marcas
}

export class Contas {
  private readonly errosPorEndereco = new Tentativas(10, 10 * MINUTO)
  private readonly errosPorOrigem = new Tentativas(300, 10 * MINUTO)
  /** Contra quem ataca um endereço só, de muitos lugares. */
  private readonly errosPorConta = new Tentativas(200, 60 * MINUTO)
  private readonly anonimasPorOrigem = new Tentativas(100, 10 * MINUTO)
  private readonly codigosPorConta = new Tentativas(5, 60 * MINUTO)
  /** Nas páginas de uma empresa ninguém os pede: quem pedisse muitos gastava a conta de e-mail do servidor. */
  private readonly codigosPorEmpresa = new Tentativas(50, DIA)

  constructor(
    private readonly banco: Banco,
    private readonly chave: Uint8Array,
    private readonly equipe: Equipe,
    private readonly pedeSegundoFator: (marcas: Marcas) => boolean,
    private readonly aoMudarDeEmail?: Salas['aoMudarDeEmail'],
  ) {}

  // ---- Para o código do servidor

  ler = (uid: string): Promise<Conta | null> => this.banco.ler<Conta>(`${CONTAS}/${uid}`)

  async lerPorEmail(email: string): Promise<Conta | null> {
    const dono = await this.banco.ler<{ uid: string }>(`${ENDERECOS}/${idDoResumo(enderecoLimpo(email))}`)
    return dono && this.ler(dono.uid)
  }

  criar = (nova: NovaConta): Promise<Conta> => this.banco.transacao(t => this.criarEm(t, nova))

  /** No commit de quem chama: a conta nasce junto com o que é dela, ou não nasce. */
  async criarEm(
    t: Transacao,
    { uid = novoId(28), email, apelido, emailPorProvar, senha, marcas = {}, ...nova }: NovaConta,
  ): Promise<Conta> {
    const { emailVerificado = false, emailDaPlataforma } = nova
    conferirSenhaNova(senha)
    conferirMarcas(marcas)
    const conta = {
      ...novaConta({ uid, email: conferirSeHa(email), emailVerificado, marcas }),
      anonima: false,
      apelido: conferirSeHa(apelido || null),
      ...(emailDaPlataforma && { emailDaPlataforma }),
      ...(emailPorProvar && { emailPorProvar: conferirEndereco(emailPorProvar) }),
    }
    t.criar(`${CONTAS}/${uid}`, conta).criar(`${SENHAS}/${uid}`, { senha: await guardarSenha(senha) })
    await this.ocuparEnderecos(t, conta, enderecosDe(conta))
    return conta
  }

  async mudar(uid: string, mudanca: MudancaNaConta): Promise<Conta> {
    const conta = await this.banco.transacao(t => this.mudarEm(t, uid, mudanca))
    if (mudanca.desativada) await this.revogar(uid)
    return conta
  }

  /** Troca o que foi dado, no commit de quem chama. Um endereço novo chega sem confirmação, a menos que se diga. */
  async mudarEm(t: Transacao, uid: string, mudanca: Omit<MudancaNaConta, 'desativada'>): Promise<Conta> {
    if (mudanca.marcas) conferirMarcas(mudanca.marcas)
    const dada = { ...mudanca }
    if (dada.email !== undefined) {
      dada.email = conferirSeHa(dada.email)
      dada.emailPorProvar = conferirSeHa(dada.emailPorProvar)
    }
    if (dada.apelido) dada.apelido = conferirEndereco(dada.apelido)
    const atual = await t.ler<Conta>(`${CONTAS}/${uid}`)
    if (!atual) throw new ErroDaNuvem('auth/user-not-found', 'A conta não existe.')
    const { id: _, ...dados } = atual
    const mudou: Partial<Conta> = dada
    if (dada.email !== undefined && dada.email !== atual.email) {
      mudou.emailVerificado = mudanca.emailVerificado ?? false
      mudou.emailDaPlataforma = mudanca.emailDaPlataforma ?? false
      mudou.senhaDeQuemLe = false
      mudou.anonima = false
    }
    const nova: Conta = { ...dados, ...mudou }
    const antes = enderecosDe(atual)
    const depois = enderecosDe(nova)
    for (const endereco of antes) if (!depois.includes(endereco)) t.apagar(`${ENDERECOS}/${idDoResumo(endereco)}`)
    await this.ocuparEnderecos(
      t,
      nova,
      depois.filter(endereco => !antes.includes(endereco)),
    )
    // Só o que mudou: no mesmo commit pode ir uma senha nova, que também muda a conta.
    t.atualizar(`${CONTAS}/${uid}`, mudou)
    return nova
  }

  definirSenha = (uid: string, senha: string): Promise<void> =>
    this.banco.transacao(t => this.definirSenhaEm(t, uid, senha))

  /** No commit de quem chama: a senha nova entra, e quem estava dentro com a antiga sai. */
  async definirSenhaEm(t: Transacao, uid: string, senha: string): Promise<void> {
    if (await this.porSenhaEm(t, uid, senha)) t.atualizar(`${CONTAS}/${uid}`, { senhaDeQuemLe: false })
  }

  /** O mesmo, com a senha que criou quem acaba de provar que lê o e-mail desta conta. */
  async definirSenhaDeQuemLeEm(t: Transacao, { uid, email }: Conta, senha: string): Promise<void> {
    const conta = await this.porSenhaEm(t, uid, senha)
    // O e-mail mudou entretanto: o que se provou foi o outro.
    if (!email || conta?.email !== email) throw CODIGO_SEM_VALOR()
    t.atualizar(`${CONTAS}/${uid}`, { emailVerificado: true, senhaDeQuemLe: true })
  }

  private async porSenhaEm(t: Transacao, uid: string, senha: string): Promise<Conta | null> {
    conferirSenhaNova(senha)
    t.gravar(`${SENHAS}/${uid}`, { senha: await guardarSenha(senha) })
    for (const { id } of await t.buscar(SESSOES, { filtros: [['uid', '==', uid]] })) t.apagar(`${SESSOES}/${id}`)
    const conta = await t.ler<Conta>(`${CONTAS}/${uid}`)
    if (conta) this.perdoarErros(enderecosDe(conta))
    return conta
  }

  private async ocuparEnderecos(t: Transacao, conta: Conta, enderecos: readonly string[]): Promise<void> {
    for (const endereco of enderecos) {
      const caminho = `${ENDERECOS}/${idDoResumo(endereco)}`
      const ocupado = await t.ler<{ uid: string }>(caminho)
      const valeMais = (conta.emailVerificado || conta.emailDaPlataforma) && endereco === conta.email
      if (ocupado && !(valeMais && (await this.tirarDeQuemCede(t, ocupado.uid, conta)))) throw ENDERECO_OCUPADO()
      t.gravar(caminho, { uid: conta.uid })
    }
    this.perdoarErros(enderecos)
  }

  /**
   * Um e-mail que uma empresa digitou, que ninguém provou ler, numa conta em que ninguém entrou: é de quem o provar, ou a quem a
   * plataforma o der. Na própria empresa não, que o pode tirar dali.
   */
  async cedeOEmail(
    { uid, email, emailVerificado, emailDaPlataforma, marcas }: Conta,
    orgId: unknown,
    onde: Pick<Transacao, 'ler'> = this.banco,
  ): Promise<boolean> {
    const deUmaEmpresa = typeof marcas.orgId === 'string' && marcas.tipo === undefined && marcas.equipe === undefined
    if (!email || emailVerificado || emailDaPlataforma || !deUmaEmpresa || marcas.orgId === orgId) return false
    return !(await onde.ler(`${ACESSOS}/${uid}`))
  }

  /** Quem o perde fica com o usuário, se tem um. */
  private async tirarDeQuemCede(t: Transacao, uid: string, { marcas, email }: Conta): Promise<boolean> {
    const guardada = await t.ler<Conta>(`${CONTAS}/${uid}`)
    if (guardada?.email !== email || !(await this.cedeOEmail(guardada, marcas.orgId, t))) return false
    const { id: _, ...conta } = guardada
    const semEle: Conta = { ...conta, email: conta.apelido ?? null, apelido: null }
    t.gravar(`${CONTAS}/${uid}`, semEle)
    await this.aoMudarDeEmail?.(t, semEle)
    return true
  }

  /** Enquanto vale o link com que outra conta provaria este e-mail, só ele diz de qual das duas o e-mail é. */
  async esperaPeloLink(conta: Conta): Promise<boolean> {
    if (!(await this.cedeOEmail(conta, null))) return false
    const esperam = await this.banco.buscar<Conta>(CONTAS, { filtros: [['emailPorProvar', '==', conta.email]] })
    const links = await this.banco.buscar<CodigoDeConfirmacao>(CODIGOS, { filtros: [['email', '==', conta.email]] })
    return links.some(
      ({ uid, venceEm, usado }) =>
        !usado && venceEm.toMillis() > Date.now() && esperam.some(outra => outra.uid === uid),
    )
  }

  /** Quem recebeu uma senha ou um endereço novo não espera pelas vezes que errou antes, esteja em que rede estiver. */
  private perdoarErros(enderecos: readonly string[]): void {
    for (const endereco of enderecos) {
      this.errosPorEndereco.perdoarAsQueComecam(`${endereco} `)
      this.errosPorConta.perdoar(endereco)
    }
  }

  /**
   * Troca uma senha que talvez ninguém tenha visto. De quem já entrou com ela não troca, e responde falso.
   */
  async trocarSenhaSemUsoEm(t: Transacao, uid: string, senha: string): Promise<boolean> {
    if (await t.ler(`${ACESSOS}/${uid}`)) return false
    await this.definirSenhaEm(t, uid, senha)
    return true
  }

  comMarcas = (marcas: Marcas): Promise<Conta[]> =>
    this.banco.buscar<Conta>(CONTAS, {
      filtros: Object.entries(marcas).map(([nome, valor]): Filtro => [`marcas.${nome}`, '==', valor]),
    })

  /** Quando cada uma destas pessoas esteve no sistema pela última vez, com um dia de folga; falta quem nunca entrou. */
  async ultimosAcessos(uids: readonly string[]): Promise<Map<string, Instante>> {
    const acessos = await this.banco.buscar<{ em: Instante }>(ACESSOS, { filtros: [[CAMPO_ID, 'in', [...uids]]] })
    return new Map(acessos.map(({ id, em }) => [id, em]))
  }

  /** Vale só para esta sessão: quem entra de novo com a senha, aqui ou noutro aparelho, começa sem ele. */
  marcarSegundoFator(t: Transacao, sessao: string): void {
    t.atualizar(`${SESSOES}/${sessao}`, { segundoFatorEm: Instante.agora() })
  }

  async segundoFatorEm(sessao: string): Promise<number | null> {
    return (await this.banco.ler<Sessao>(`${SESSOES}/${sessao}`))?.segundoFatorEm?.toMillis() ?? null
  }

  /** Encerra as sessões da conta, menos a dada; as páginas abertas saem na hora. */
  async revogar(uid: string, menos?: string): Promise<void> {
    const sessoes = await this.banco.buscar(SESSOES, { filtros: [['uid', '==', uid]] })
    const lote = this.banco.lote()
    for (const { id } of sessoes) if (id !== menos) lote.apagar(`${SESSOES}/${id}`)
    await this.banco.escrever(lote)
  }

  async apagar(uid: string): Promise<void> {
    const conta = await this.ler(uid)
    if (!conta) return
    await this.revogar(uid)
    const lote = this.banco.lote()
    for (const lista of [CONTAS, SENHAS, ACESSOS]) lote.apagar(`${lista}/${uid}`)
    for (const endereco of enderecosDe(conta)) lote.apagar(`${ENDERECOS}/${idDoResumo(endereco)}`)
    await this.banco.escrever(lote)
  }

  /**
   * O código que vai no link de confirmação: confirma uma vez, por três dias, e só o endereço de agora. `jaContado`, o que não foi
   * a própria conta a pedir.
   */
  async codigoDeConfirmacao(uid: string, jaContado = false): Promise<{ codigo: string; email: string }> {
    this.codigosPorConta.contar(uid)
    const conta = await this.ler(uid)
    const email = conta && emailAConfirmar(conta)
    if (!email) throw new ErroDaNuvem('auth/invalid-email', 'Esta conta não tem e-mail para confirmar.')
    if (conta.marcas.orgId && !jaContado) this.codigosPorEmpresa.contar(String(conta.marcas.orgId))
    const codigo = randomBytes(32).toString('base64url')
    const venceEm = Instante.deMillis(Date.now() + VALIDADE_DO_CODIGO)
    await this.banco.criar(`${CODIGOS}/${idDoResumo(codigo)}`, { uid, email, venceEm })
    return { codigo, email }
  }

  // ---- Para quem entra

  /**
   * O aparelho em que já se entrou por este endereço, com a senha de agora, tem as suas próprias tentativas: os erros de um
   * estranho, de longe ou da mesma rede, não fecham a porta ao dono. Gastas elas, é como outro qualquer.
   */
  async entrar(
    email: string,
    senha: string,
    origem: string,
    sinais: readonly string[] = [],
  ): Promise<SessaoAberta & SinaisDoAparelho> {
    const endereco = enderecoLimpo(email)
    const rede = redeDe(origem)
    const doAparelho = (sinal: string) => `${endereco} ${sinal}`
    const deste = sinais.filter(sinal => this.ehSinalDe(endereco, sinal))
    const daSenha = deste.length ? await this.marcaDaSenhaDe(await this.lerPorEmail(endereco)) : ''
    const conhecido = deste.find(
      sinal => sinal.split('.')[1] === daSenha && !this.errosPorEndereco.esgotou(doAparelho(sinal)),
    )
    if (conhecido) this.errosPorEndereco.contar(doAparelho(conhecido))
    else {
      this.errosPorOrigem.contar(rede)
      this.errosPorEndereco.contar(`${endereco} ${rede}`)
      this.errosPorConta.contar(endereco)
    }
    const conta = await this.lerPorEmail(endereco)
    const aberta = await this.abrirComSenha(conta, senha)
    if (conhecido) this.errosPorEndereco.perdoar(doAparelho(conhecido))
    else {
      this.errosPorEndereco.perdoar(`${endereco} ${rede}`)
      this.errosPorConta.perdoar(endereco)
      this.errosPorOrigem.devolver(rede)
    }
    const sinal = conhecido ?? this.novoSinalDe(endereco, await this.marcaDaSenhaDe(conta))
    return { ...aberta, sinais: [sinal] }
  }

  /** Muda com a senha: quem a soube e juntou sinais não os usa para adivinhar a seguinte. */
  private async marcaDaSenhaDe(conta: Conta | null): Promise<string> {
    const guardada = conta && (await this.banco.ler<{ senha: string }>(`${SENHAS}/${conta.uid}`))
    return guardada ? assinar(this.chave, `senha/${guardada.senha}`).slice(0, 16) : ''
  }

  private novoSinalDe(endereco: string, daSenha: string): string {
    const id = novoId(12)
    return `${id}.${daSenha}.${assinar(this.chave, textoDoSinal(endereco, id, daSenha))}`
  }

  private ehSinalDe(endereco: string, sinal: string): boolean {
    const [id = '', daSenha = '', assinatura = ''] = sinal.split('.')
    return assinaturaConfere(this.chave, textoDoSinal(endereco, id, daSenha), assinatura)
  }

  async entrarAnonimo(origem: string): Promise<SessaoAberta> {
    this.anonimasPorOrigem.contar(redeDe(origem))
    const conta = novaConta({ uid: novoId(28), email: null, emailVerificado: false, marcas: {} })
    await this.banco.criar(`${CONTAS}/${conta.uid}`, conta)
    return this.abrirSessao(conta)
  }

  async renovar(renovacao: string): Promise<SessaoAberta> {
    const { id, sessao } = await this.sessaoDaRenovacao(renovacao)
    const conta = await this.contaAtiva(sessao.uid)
    const agora = Instante.agora()
    // Uma vez por dia basta para saber que está em uso: o token se renova de hora em hora.
    if (agora.toMillis() - sessao.usadaEm.toMillis() > DIA)
      await this.banco.escrever(
        this.anotarAcesso(this.banco.lote(), conta, agora).atualizar(`${SESSOES}/${id}`, { usadaEm: agora }),
      )
    return this.responder(conta, id, renovacao, sessao.provadaEm)
  }

  async sair(renovacao: string): Promise<void> {
    const [id = '', segredo = ''] = renovacao.split('.')
    const sessao = /^\w+$/.test(id) ? await this.banco.ler<Sessao>(`${SESSOES}/${id}`) : null
    if (sessao?.segredo === resumoDe(segredo)) await this.banco.apagar(`${SESSOES}/${id}`)
  }

  async reautenticar(quem: ConteudoDoToken, senha: string): Promise<SessaoAberta> {
    this.errosPorConta.contar(quem.uid)
    const aberta = await this.abrirComSenha(await this.ler(quem.uid), senha, 'Senha atual incorreta.')
    this.errosPorConta.perdoar(quem.uid)
    return aberta
  }

  /** Antes de mudar por onde a própria conta se abre: quem achasse a tela aberta ficaria com ela. */
  async exigirProvaRecente(sessao: string, onde: Pick<Transacao, 'ler'> = this.banco): Promise<void> {
    const provadaEm = (await onde.ler<Sessao>(`${SESSOES}/${sessao}`))?.provadaEm.toMillis() ?? 0
    if (Date.now() - provadaEm > PROVA_RECENTE)
      throw new ErroDaNuvem('auth/requires-recent-login', 'Digite de novo a sua senha atual.')
  }

  async trocarSenha(quem: ConteudoDoToken, senha: string): Promise<SessaoAberta & SinaisDoAparelho> {
    if (!quem.email) throw new ErroDaNuvem('failed-precondition', 'Esta sessão não tem senha.')
    await this.exigirProvaRecente(quem.sessao)
    // Senão quem roubasse a senha, mesmo sem ver nada, poria o dono para fora de todos os ambientes.
    if (this.pedeSegundoFator(quem.marcas) && (await this.segundoFatorEm(quem.sessao)) === null)
      throw new ErroDaNuvem('permission-denied', 'Digite o código do celular antes de trocar a senha.')
    const conta = await this.contaAtiva(quem.uid)
    const aberta = await this.abrirSessao(conta, async t => {
      // Outra vez: a quem entretanto perdeu a sessão, porque o dono criou outra senha, já não se aceita uma por cima.
      await this.exigirProvaRecente(quem.sessao, t)
      await this.porSenhaEm(t, quem.uid, senha)
    })
    const daSenha = await this.marcaDaSenhaDe(conta)
    const sinais = enderecosDe(conta).map(endereco => this.novoSinalDe(endereco, daSenha))
    return { ...aberta, sinais }
  }

  async confirmarCodigo(codigo: string): Promise<{ email: string }> {
    const caminho = `${CODIGOS}/${idDoResumo(codigo)}`
    return this.banco.transacao(async t => {
      const guardado = await t.ler<CodigoDeConfirmacao>(caminho)
      const conta = guardado && (await t.ler<Conta>(`${CONTAS}/${guardado.uid}`))
      // Há programas de e-mail que abrem o link antes da pessoa: a ela responde-se o mesmo, e já não se confirma nada.
      const aindaVale = guardado?.usado
        ? conta?.emailVerificado && conta.email === guardado.email
        : !conta || emailAConfirmar(conta) === guardado?.email
      if (!guardado || !aindaVale) throw CODIGO_SEM_VALOR()
      if (!conta) throw new ErroDaNuvem('auth/user-not-found', 'A conta não existe mais.')
      if (conta.desativada) throw new ErroDaNuvem('auth/user-disabled', 'A conta foi desativada.')
      if (guardado.venceEm.toMillis() < Date.now())
        throw new ErroDaNuvem('auth/expired-action-code', 'Este código venceu.')
      if (guardado.usado) return { email: guardado.email }
      t.atualizar(caminho, { usado: true })
      if (conta.emailPorProvar) await this.receberOProvado(t, conta, guardado.email)
      else t.atualizar(`${CONTAS}/${conta.uid}`, { emailVerificado: true })
      return { email: guardado.email }
    })
  }

  private async receberOProvado(t: Transacao, { uid, email: usuario }: Conta, email: string): Promise<void> {
    // Entrou entretanto na lista da equipe da plataforma: quem administra a empresa sabe a senha desta conta.
    if (this.equipe.ehEndereco(email)) throw CODIGO_SEM_VALOR()
    const conta = await this.mudarEm(t, uid, { email, apelido: usuario, emailVerificado: true }).catch(erro => {
      // Outra conta provou-o primeiro, ou já se entrou nela.
      throw erro.code === ENDERECO_OCUPADO().code ? CODIGO_SEM_VALOR() : erro
    })
    await this.aoMudarDeEmail?.(t, conta)
  }

  /** Quem traz o token, desde que a sessão dele ainda exista. */
  async conferirToken(token: string): Promise<ConteudoDoToken> {
    const conteudo = await lerToken(this.chave, token)
    if (!(await this.banco.ler(`${SESSOES}/${conteudo.sessao}`))) throw SESSAO_ENCERRADA()
    return conteudo
  }

  /** Tira sessões e códigos vencidos. Aparelho pareado não vence: pode passar meses na gaveta. */
  async limpar(agora = Date.now()): Promise<void> {
    const antes = (campo: string, ms: number) => ({ filtros: [[campo, '<', { $i: ms }]] as [string, '<', unknown][] })
    for await (const codigos of this.banco.paginas(CODIGOS, antes('venceEm', agora))) {
      const lote = this.banco.lote()
      for (const { id } of codigos) lote.apagar(`${CODIGOS}/${id}`)
      await this.banco.escrever(lote)
    }
    for await (const sessoes of this.banco.paginas<Sessao>(SESSOES, antes('usadaEm', agora - SESSAO_PARADA)))
      for (const { id, uid } of sessoes) {
        const conta = await this.ler(uid)
        if (conta?.anonima && conta.marcas.orgId) continue
        const lote = this.banco.lote().apagar(`${SESSOES}/${id}`)
        if (conta?.anonima) lote.apagar(`${CONTAS}/${uid}`)
        await this.banco.escrever(lote)
      }
  }

  private async abrirComSenha(conta: Conta | null, senha: string, recusa?: string): Promise<SessaoAberta> {
    const ler = (onde: Pick<Transacao, 'ler'>) => onde.ler<{ senha: string }>(`${SENHAS}/${conta?.uid}`)
    const conferida = (conta && (await ler(this.banco)))?.senha
    if (!(await senhaConfere(conferida, senha)) || !conta) throw CREDENCIAL_RECUSADA(recusa)
    if (conta.desativada) throw new ErroDaNuvem('auth/user-disabled', 'Esta conta foi desativada.')
    return this.abrirSessao(conta, async t => {
      // Conferir demora, e a senha nova que entrou entretanto já tirou quem estava dentro com esta.
      if ((await ler(t))?.senha !== conferida) throw CREDENCIAL_RECUSADA(recusa)
    })
  }

  private async contaAtiva(uid: string): Promise<Conta> {
    const conta = await this.ler(uid)
    if (!conta || conta.desativada) throw SESSAO_ENCERRADA()
    return conta
  }

  private async sessaoDaRenovacao(renovacao: string): Promise<{ id: string; sessao: Sessao }> {
    const [id = '', segredo = ''] = renovacao.split('.')
    const sessao = /^\w+$/.test(id) ? await this.banco.ler<Sessao>(`${SESSOES}/${id}`) : null
    if (!sessao || sessao.segredo !== resumoDe(segredo)) throw SESSAO_ENCERRADA()
    return { id, sessao }
  }

  /** `antes` vai no mesmo commit, e ainda pode recusar. */
  private async abrirSessao(conta: Conta, antes?: (t: Transacao) => Promise<void>): Promise<SessaoAberta> {
    const id = novoId()
    const segredo = randomBytes(32).toString('base64url')
    const agora = Instante.agora()
    const sessao: Sessao = { uid: conta.uid, segredo: resumoDe(segredo), provadaEm: agora, usadaEm: agora }
    await this.banco.transacao(async t => {
      await antes?.(t)
      this.anotarAcesso(t, conta, agora).gravar(`${SESSOES}/${id}`, sessao)
    })
    return this.responder(conta, id, `${id}.${segredo}`, agora)
  }

  private anotarAcesso(lote: Lote, { uid, anonima }: Conta, em: Instante): Lote {
    // De um aparelho, é a central que sabe quando apareceu.
    return anonima ? lote : lote.gravar(`${ACESSOS}/${uid}`, { em })
  }

  private async responder(conta: Conta, sessao: string, renovacao: string, provadaEm: Instante): Promise<SessaoAberta> {
    const { uid, email, emailVerificado, anonima, marcas } = conta
    const token = await assinarToken(this.chave, {
      uid,
      sessao,
      email,
      emailVerificado,
      anonima,
      // A página sabe pelo token se fala com a equipe da plataforma.
      marcas: this.equipe.tem(conta) ? { ...marcas, equipe: true } : marcas,
      provadaEm: provadaEm.seconds,
    })
    return { conta: contaDaNuvem(conta), token, renovacao }
  }
}

const ENDERECO_OCUPADO = () =>
  new ErroDaNuvem('auth/email-already-in-use', 'Já existe uma conta com este usuário ou e-mail.')

const enderecosDe = ({ email, apelido }: Conta): string[] => [...new Set([email, apelido])].filter(e => !!e) as string[]

function conferirEndereco(email: string): string {
  const endereco = enderecoLimpo(email)
  if (!ENDERECO.test(endereco)) throw new ErroDaNuvem('auth/invalid-email', 'O e-mail não é válido.')
  return endereco
}

const conferirSeHa = (email: string | null = null): string | null => (email === null ? null : conferirEndereco(email))

const emailAConfirmar = ({ email, emailPorProvar }: Conta): string | null => emailPorProvar || email

function conferirMarcas(marcas: Marcas): void {
  const tomado = Object.keys(marcas).find(nome => NOMES_DO_TOKEN.has(nome))
  if (tomado) throw new ErroDaNuvem('invalid-argument', `A marca "${tomado}" é nome reservado do token.`)
}

const novaConta = (dados: Pick<Conta, 'uid' | 'email' | 'emailVerificado' | 'marcas'>): Conta => ({
  ...dados,
  anonima: dados.email === null,
  desativada: false,
  criadaEm: Instante.agora(),
})
