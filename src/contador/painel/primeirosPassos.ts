/*
 * Works out which of the nine first steps are done, who must do each one and the overall progress.
 * Steps that depend on every company go through emTodas, which also names those still missing;
 * steps tied to a section of values go through daSecao. The result depends on the input alone, and
 * the array order is the order in which the steps are listed.
 */
import { CHAVE_DO_REGIME } from '@/data/contador/mapeamentos'
import type { ChaveDaTela } from '../catalogo'

export interface EntradaDosPassos {
  empresas: readonly { id: string; nome?: string }[]
  /**
   * Maps a key to the ids of the companies that have it published; an absent key means none.
   */
  publicadasPorChave: Record<string, readonly string[] | undefined>
  /**
   * Counts are not split by company, so a section cannot tell which one is missing.
   */
  publicadasPorSecao: Record<string, number | undefined>
  agendaComObrigacoes: boolean
  /** Nulo: quem pergunta não vê os outros contadores. */
  contadoresAtivos: number | null
  empresasComLinhaDeBase: readonly string[]
}

export interface PassoDoContador {
  id: string
  titulo: string
  feito: boolean
  quem: 'admin' | 'contador' | 'plataforma'
  tela: ChaveDaTela | null
  detalhe: string | null
  aConferir?: true
}

export interface PassosDoContador {
  passos: PassoDoContador[]
  feitos: number
  total: number
  pct: number
}

export function primeirosPassosDoContador(entrada: EntradaDosPassos): PassosDoContador {
  const { empresas, publicadasPorChave, publicadasPorSecao, agendaComObrigacoes, contadoresAtivos } = entrada
  const haEmpresas = empresas.length > 0
  // The haEmpresas test is needed because an empty list has nobody missing and would pass as done.
  // With companies sul and norte and just sul published, the result is not done, with detail
  // 'falta: norte'.
  const emTodas = (comEle: readonly string[] = []) => {
    const faltam = empresas.filter(({ id }) => !comEle.includes(id)).map(({ id, nome }) => nome || id)
    return { feito: haEmpresas && !faltam.length, detalhe: faltam.length ? `falta: ${faltam.join(', ')}` : null }
  }
  // One publication in the section is enough, however many companies there are. porOutroCaminho
  // lets a step be done without it, as 'folha' is once 'cnpj.fpas' is published for all companies.
  const daSecao = (secao: ChaveDaTela, titulo: string, porOutroCaminho = false): PassoDoContador => ({
    id: secao,
    titulo,
    quem: 'contador',
    tela: secao,
    detalhe: null,
    feito: porOutroCaminho || (haEmpresas && (publicadasPorSecao[secao] ?? 0) > 0),
  })
  const passos: PassoDoContador[] = [
    {
      id: 'empresa',
      titulo: 'As empresas (CNPJ) que você atende',
      feito: haEmpresas,
      quem: 'admin',
      tela: null,
      detalhe: haEmpresas ? null : 'o administrador escolhe as empresas no convite',
    },
    {
      id: 'regime',
      titulo: 'O regime tributário de cada empresa',
      quem: 'contador',
      tela: 'empresas',
      ...emTodas(publicadasPorChave[CHAVE_DO_REGIME]),
    },
    daSecao('servicos', 'O ISS e os serviços da nota'),
    daSecao('retencoes', 'As retenções que os clientes fazem'),
    daSecao('folha', 'Os encargos da folha (FPAS, RAT, FAP)', emTodas(publicadasPorChave['cnpj.fpas']).feito),
    daSecao('contas', 'O plano de contas (de-para das categorias)'),
    {
      id: 'agenda',
      titulo: 'A agenda de obrigações',
      quem: 'plataforma',
      tela: null,
      feito: haEmpresas && agendaComObrigacoes,
      detalhe: agendaComObrigacoes ? null : 'a agenda é montada pela plataforma a partir do enquadramento',
    },
    {
      id: 'contadores',
      titulo: 'Quem mais trabalha com você neste cliente',
      quem: 'admin',
      tela: null,
      feito: (contadoresAtivos ?? 0) > 0,
      detalhe: contadoresAtivos === null ? 'quem vê a equipe de contadores é o administrador do cliente' : null,
      ...(contadoresAtivos === null && { aConferir: true }),
    },
    {
      id: 'linha-de-base',
      titulo: 'A linha de base (a primeira publicação)',
      quem: 'contador',
      tela: 'linha-de-base',
      ...emTodas(entrada.empresasComLinhaDeBase),
    },
  ]
  const feitos = passos.filter(({ feito }) => feito).length
  // Rounding down keeps 100 for when all steps are done: eight of nine give 88. A step left to
  // check still counts in the total.
  return { passos, feitos, total: passos.length, pct: Math.floor((feitos * 100) / passos.length) }
}
