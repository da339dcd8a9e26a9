import { novoId } from '@nuvem/comum/caminhos'
import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { idsDoEmpregador } from '@/cadastro/empresas/mesmoEmpregador'
import { type AmbienteDoEsocial, ambienteDoEsocial, type ConfigDoEsocial } from '@/cadastro/esocial/ambiente'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import type { Empresa } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { Mesa } from '@/data/servidor/mesa'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import type { Ator } from '@/sessao/permissoes/ator'
import type { AmbienteDoEvento, EventoEsocial } from '../../tipos'
import { COLECOES_DA_FILA, COLECOES_DO_ESOCIAL } from '../colecoes'

/** As entradas têm muito campo opcional, e o banco recusa `undefined`. */
export const semIndefinidos = (dados: object): object => JSON.parse(JSON.stringify(dados))

/** Aprovado, livre de uma espera, ou mandado tentar agora. */
const podeAndar = ({ situacao, dependeDe, proximaTentativaEm }: Partial<EventoEsocial<object>>): boolean =>
  situacao ? ['na_fila', 'aguardando_dependencia'].includes(situacao) : !!dependeDe || proximaTentativaEm === null

/** Uma transação sobre os eventos de um inquilino. */
export class MesaDoEsocial implements Mesa {
  readonly raiz: string
  readonly agora = agoraEmISO()
  private readonly lembrados = new Map<string, Promise<unknown>>()
  private chamouAFila = false

  constructor(
    readonly banco: Banco,
    readonly t: Transacao,
    readonly orgId: string,
    readonly ator?: Ator,
  ) {
    this.raiz = `orgs/${orgId}`
  }

  /** Lê uma vez só o que serve a muitos eventos da mesma transação. */
  lembrar<T>(chave: string, ler: () => Promise<T>): Promise<T> {
    if (!this.lembrados.has(chave)) this.lembrados.set(chave, ler())
    return this.lembrados.get(chave) as Promise<T>
  }

  ler = <T>(colecao: string, id: string) =>
    this.lembrar(`${colecao}/${id}`, () => this.t.ler<T>(`${this.raiz}/${colecao}/${id}`))

  /** Não vê o que esta mesma transação gravou. */
  buscar = <T>(colecao: string, ...filtros: Filtro[]) => this.t.buscar<T>(`${this.raiz}/${colecao}`, { filtros })

  eventos = <E = EventoEsocial>(...filtros: Filtro[]) => this.buscar<E>(COLECOES_DO_ESOCIAL.eventos, ...filtros)

  evento = (id: string) => this.ler<EventoEsocial>(COLECOES_DO_ESOCIAL.eventos, id)

  gravarEvento({ id, ...evento }: EventoEsocial<object>): void {
    // O carimbo que os dados de exemplo trazem é um instante, e não sobrevive à cópia em JSON.
    this.t.gravar(
      `${this.raiz}/${COLECOES_DO_ESOCIAL.eventos}/${id}`,
      semIndefinidos({ ...evento, atualizadoEm: undefined }),
    )
    if (podeAndar(evento)) this.chamarAFila()
  }

  mudarEvento(id: string, mudanca: Partial<EventoEsocial<object>>): void {
    this.t.atualizar(`${this.raiz}/${COLECOES_DO_ESOCIAL.eventos}/${id}`, semIndefinidos(mudanca))
    if (podeAndar(mudanca)) this.chamarAFila()
  }

  /** Um disparo por transação, e não um por evento aprovado. */
  chamarAFila(): void {
    if (!this.chamouAFila) this.t.gravar(`${this.raiz}/${COLECOES_DA_FILA.chamadas}/ultima`, { marca: novoId() })
    this.chamouAFila = true
  }

  async empresa(id: string): Promise<Empresa> {
    const empresa = await this.ler<Empresa>('empresas', id)
    if (!empresa) throw new RecusaDoEsocial('Esta empresa não existe mais.')
    return empresa
  }

  /** Os ids da empresa e das outras do mesmo empregador: o que o governo tem de uma pessoa é dele, e não do estabelecimento. */
  doEmpregador = async (empresaId: string | null | undefined): Promise<string[]> =>
    idsDoEmpregador(await this.lembrar('empresas', () => this.buscar<Empresa>('empresas')), empresaId)

  ambiente = async (empresaId: string): Promise<AmbienteDoEsocial> =>
    ambienteDoEsocial(await this.ler<ConfigDoEsocial>(COLECOES_DO_ESOCIAL.config, empresaId))

  async ambienteLigado(empresaId: string): Promise<AmbienteDoEvento> {
    const ambiente = await this.ambiente(empresaId)
    if (ambiente !== 'desligado') return ambiente
    const { nome } = await this.empresa(empresaId)
    throw new RecusaDoEsocial(
      `O eSocial de ${nome} está desligado. Ligue-o na aba "Ambiente e certificado" da Central do eSocial.`,
    )
  }

  /** Conta, na trilha da central e na do sistema, o que alguém pediu. */
  anotar(acao: string, empresaId: string, texto: string): void {
    if (!this.ator) return
    const { uid: porUid, nome: porNome } = this.ator
    const passo = { empresaId, acao, texto, porUid, porNome, em: this.agora }
    this.t.criar(`${this.raiz}/${COLECOES_DO_ESOCIAL.trilha}/${novoId()}`, passo)
    anotarAcaoNaTrilha(this.t, this.ator, {
      colecao: 'empresas',
      docId: empresaId,
      resumo: `eSocial (${acao}): ${texto}`,
    })
  }
}

/** Para gatilhos e rotinas. O corpo pode rodar mais de uma vez. */
export const naMesaDoServidor = <R>(
  banco: Banco,
  orgId: string,
  corpo: (mesa: MesaDoEsocial) => Promise<R>,
): Promise<R> => banco.transacao(t => corpo(new MesaDoEsocial(banco, t, orgId)))

/** Para as ações. O corpo pode rodar mais de uma vez. */
export const naMesa = <R>(
  { banco, ator }: Pick<Contexto, 'banco' | 'ator'>,
  corpo: (mesa: MesaDoEsocial) => Promise<R>,
): Promise<R> => banco.emNomeDe(ator).transacao(t => corpo(new MesaDoEsocial(banco, t, ator.orgId, ator)))
