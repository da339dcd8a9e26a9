/*
 * Loads a company's rubrics and eSocial settings in a transaction, lets callers change them in
 * memory and writes the differences at the end. Two maps hold the rows as read and as they stand
 * now, and they are compared by reference, so a row must be replaced through guardar, never
 * altered in place. Links between verbas and rubrics go through moverVerba, while people's
 * decisions about them live in the settings. naTabelaDaEmpresa ties this together: read, run the
 * callback, then write with its author.
 */
import type { ComDatasDoServidor } from '@nuvem/comum/anteriores'
import { caminhoDaColecao, novoId } from '@nuvem/comum/caminhos'
import type { CamposDe } from '@nuvem/comum/colecoes'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { ambienteDoEsocial, type ConfigDoEsocial } from '@/cadastro/esocial/ambiente'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import type { Empresa } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import type { Ator } from '@/sessao/permissoes/ator'
import { codigoDoSistema, comAVerba, recusaDaLigacao, semAVerba } from '../ligacoes/moverVerba'
import { type RubricaDaEmpresa, soRubricas } from '../rubricaDaEmpresa'

const COLECAO = 'esocial_tabelas'

/** As rubricas de uma empresa dentro de uma transação: muda-se na memória, e `gravar` leva só o que mudou. */
export class TabelaDaEmpresa {
  /**
   * Fixed once, so every stamp made through this table carries the same instant.
   */
  readonly agora = agoraEmISO()
  private readonly deAgora: Map<string, RubricaDaEmpresa>
  /**
   * Kept apart from the rows: a later guardar without dates, such as the one in moverVerba, does
   * not erase the dates set earlier.
   */
  private readonly desdeQuando = new Map<string, ComDatasDoServidor<object>>()
  /**
   * Stays undefined until a decision changes, and then gravar leaves the settings alone.
   */
  private decisoesMudadas: ConfigDoEsocial['decisoesDasVerbas']

  private constructor(
    readonly t: Transacao,
    private readonly orgId: string,
    readonly empresa: Empresa,
    private readonly config: ConfigDoEsocial | null,
    private readonly lidas: Map<string, RubricaDaEmpresa>,
  ) {
    this.deAgora = new Map(lidas)
  }

  static async ler(t: Transacao, orgId: string, empresaId: string): Promise<TabelaDaEmpresa> {
    const [empresa, config, linhas] = await Promise.all([
      t.ler<Empresa>(`${caminhoDaColecao(orgId, 'empresas')}/${empresaId}`),
      t.ler<ConfigDoEsocial>(`${caminhoDaColecao(orgId, 'esocial_config')}/${empresaId}`),
      t.buscar<RubricaDaEmpresa>(caminhoDaColecao(orgId, COLECAO), { filtros: [['empresaId', '==', empresaId]] }),
    ])
    if (!empresa) throw new RecusaDoEsocial('A empresa não foi encontrada.')
    return new TabelaDaEmpresa(t, orgId, empresa, config, new Map(soRubricas(linhas).map(linha => [linha.id, linha])))
  }

  get linhas(): RubricaDaEmpresa[] {
    // Builds a new array on each call, so callers can loop over it while guardar changes the map.
    return [...this.deAgora.values()]
  }

  get ambiente() {
    return ambienteDoEsocial(this.config)
  }

  get decisoes() {
    return this.decisoesMudadas ?? this.config?.decisoesDasVerbas ?? {}
  }

  /**
   * An arrow property, not a method, because codigosJaFechados takes it out of the table by
   * destructuring and it would otherwise lose its this.
   */
  colecao = (nome: string): string => caminhoDaColecao(this.orgId, nome)

  comOCodigo = (codigo: string): RubricaDaEmpresa | undefined => this.linhas.find(linha => linha.codigo === codigo)

  /** Sem a data, o que mudou na rubrica corrige também os meses de antes. */
  guardar(linha: RubricaDaEmpresa, datas?: ComDatasDoServidor<object>): RubricaDaEmpresa {
    this.deAgora.set(linha.id, linha)
    if (datas) this.desdeQuando.set(linha.id, datas)
    return linha
  }

  criar(nova: Pick<RubricaDaEmpresa, 'iniValid' | 'fimValid' | 'dados' | 'origemDaLinha'>): RubricaDaEmpresa {
    return this.guardar({
      id: novoId(),
      tipo: 'rubrica',
      empresaId: this.empresa.id,
      codigo: nova.dados.codRubr,
      ...nova,
    })
  }

  tirar({ id }: RubricaDaEmpresa): void {
    // The row remains in lidas, which is how gravar knows to delete it. One created in this same
    // transaction is in neither map afterwards and is never written.
    this.deAgora.delete(id)
  }

  /** Passa a verba à rubrica (sem ela, de volta ao código do sistema) e diz de que código saiu. */
  moverVerba(verba: string, para?: RubricaDaEmpresa): string | null {
    // The target is excluded so that it does not lose a verba it already has.
    const donas = this.linhas.filter(({ id, dados }) => dados.verba === verba && id !== para?.id)
    for (const dona of donas) this.guardar(semAVerba(dona, this.agora))
    // The new row is built from the object passed in, so para must be the latest version of the
    // row. If it held verba A and receives B, A is then offered to the rubric with A's system
    // code.
    if (para && para.dados.verba !== verba) {
      this.guardar(comAVerba(para, verba, this.agora))
      if (para.dados.verba) this.acolherNaPadrao(para.dados.verba)
    }
    return donas[0]?.codigo ?? null
  }

  private padraoDa = (verba: string) =>
    this.linhas.find(linha => linha.codigo === codigoDoSistema(verba) && !recusaDaLigacao(linha, verba))

  /** A verba cuja rubrica passou a responder por outra: sem nenhuma, sairia sem código e a folha não iria ao governo. */
  private acolherNaPadrao(verba: string): void {
    const padrao = this.padraoDa(verba)
    // A default rubric that already answers for another verba is left as it is, since taking it
    // would only move the problem to that verba.
    if (padrao && !padrao.dados.verba) this.guardar(comAVerba(padrao, verba, this.agora))
    this.esquecerDecisao(verba)
  }

  /** Fica como decisão: senão a rodada da noite ligaria de novo o que a pessoa desligou. */
  devolverAoSistema(verba: string, ator: Ator): void {
    // When no suitable default rubric exists, the verba ends up with no rubric at all.
    this.moverVerba(verba, this.padraoDa(verba))
    this.decidir(verba, codigoDoSistema(verba), ator)
  }

  decidir(verba: string, codigo: string, { nome }: Ator): void {
    this.decisoesMudadas = { ...this.decisoes, [verba]: { codigo, por: nome, em: this.agora } }
  }

  esquecerDecisao(verba: string): void {
    const { [verba]: esquecida, ...outras } = this.decisoes
    // Forgetting a decision that does not exist changes nothing and avoids a write to the
    // settings.
    if (esquecida) this.decisoesMudadas = outras
  }

  gravar(autor?: Ator): void {
    const { t, config, decisoesMudadas: decisoesDasVerbas } = this
    // Both sets of keys are needed: created rows exist only in deAgora and removed ones only in
    // lidas.
    for (const id of new Set([...this.lidas.keys(), ...this.deAgora.keys()])) {
      const [antes = null, depois = null] = [this.lidas.get(id), this.deAgora.get(id)]
      if (antes === depois) continue
      // The id goes into the path and is left out of the body; the fallback object only lets the
      // destructuring work for a removed row.
      const [caminho, { id: _, ...corpo }] = [`${this.colecao(COLECAO)}/${id}`, depois ?? { id }]
      if (depois) t.gravar(caminho, { ...corpo, ...this.desdeQuando.get(id) } satisfies CamposDe<typeof COLECAO>)
      else t.apagar(caminho)
      const acao = antes ? 'alteracao' : 'criacao'
      if (autor)
        anotarNaTrilha(t, autor, { acao: depois ? acao : 'exclusao', colecao: COLECAO, docId: id, antes, depois })
    }
    // Settings that were not found on reading are created; otherwise they are updated with the
    // decisions alone.
    if (decisoesDasVerbas)
      t[config ? 'atualizar' : 'criar'](`${this.colecao('esocial_config')}/${this.empresa.id}`, { decisoesDasVerbas })
  }
}

export const naTabelaDaEmpresa = <R>(
  { banco, ator }: Contexto,
  empresaId: string,
  mexer: (tabela: TabelaDaEmpresa) => R | Promise<R>,
): Promise<R> =>
  banco.transacao(async t => {
    const tabela = await TabelaDaEmpresa.ler(t, ator.orgId, empresaId)
    const resposta = await mexer(tabela)
    // Reached only if the callback finishes without throwing, so a refusal discards every change
    // made in memory.
    tabela.gravar(ator)
    return resposta
  })
