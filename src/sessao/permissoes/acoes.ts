/*
 * Names the actions that need a permission of their own, says which roles hold them by default,
 * and describes them for whoever grants rights. acoesEspeciais is the source: its types force the
 * default table to be complete, and its set backs the check by which atorPode chooses between the
 * special and the general path. Stock movements are translated into one of those actions through
 * two lookup tables. The catalogue also mixes in general actions such as inserir and editar, and
 * ties each entry to an area by its area string; areas in turn open according to a list of
 * modules.
 */
import type { Papel } from './papeis'

/**
 * as const keeps each entry as a literal type; without it AcaoEspecial would widen to string, and
 * the tables typed from it would no longer catch a missing or misspelt action.
 */
export const acoesEspeciais = [
  'beneficiosAprovarPedido',
  'frotaReceber',
  'frotaLiberarKm',
  'frotaCorrigirKm',
  'frotaBaixaPropria',
  'fichaBanco',
  'dpParametros',
  'escalaLiberarTrava',
  'escalaTrocaLancar',
  'escalaTrocaAprovar',
  'escalaTrocaPedir',
  'escalaReporFalta',
  'escalaMarcarFalta',
  'escalaAprovarFalta',
  'beneficiosLiberarDireito',
  'portalPedidosVer',
  'portalPedidosResponder',
  'portalPedidosConfigurar',
  'rondaExcluirRegistro',
  'eventosLinksGerir',
  'folhaRefazerAfastamento',
  'patrimonioMover',
  'patrimonioBaixa',
  'almoxReceber',
  'almoxEntregar',
  'almoxAjustar',
] as const
export type AcaoEspecial = (typeof acoesEspeciais)[number]

/** Decidida só por concessão expressa: não tem papel padrão nem vale para o Admin sem ela. */
export const ACAO_SO_POR_CONCESSAO = 'beneficiosAprovarPedido'
/**
 * Leaving the grant-only action out here makes it a compile error to give it default roles in
 * papeisPadraoDasAcoes or to list it in acoesQueAEmpresaAjusta.
 */
type AcaoComPadrao = Exclude<AcaoEspecial, typeof ACAO_SO_POR_CONCESSAO>

const especiais: ReadonlySet<string> = new Set(acoesEspeciais)
/**
 * Counts 'beneficiosAprovarPedido' as special, unlike ehAcaoEspecial. temAcaoGeral depends on
 * that: for a map holding only this key it answers false, and with ehAcaoEspecial in its place it
 * would answer true.
 */
export const estaNasEspeciais = (chave: string): boolean => especiais.has(chave)
/** Uma ação geral escrita no mapa, mesmo negada, põe de lado o padrão do papel para todas elas. */
export const temAcaoGeral = (acoes: Readonly<Record<string, unknown>> | null | undefined): boolean =>
  Object.keys(acoes ?? {}).some(k => !estaNasEspeciais(k))
/**
 * Tells whether the key has default roles to consult, and narrows it to a key of
 * papeisPadraoDasAcoes. In atorPode, 'frotaReceber' goes on to podeAcaoEspecial, while
 * 'beneficiosAprovarPedido' and 'editar' both get false here and are decided by podeFazer, from
 * the role and the effective permissions.
 */
export const ehAcaoEspecial = (chave: string): chave is AcaoComPadrao =>
  especiais.has(chave) && chave !== ACAO_SO_POR_CONCESSAO

/**
 * The Record type demands one row per action, so a new name in acoesEspeciais does not compile
 * until it gets one, unless it is excluded from AcaoComPadrao. An empty list, as for
 * frotaCorrigirKm, gives the action to no role by default. No row names Admin.
 */
export const papeisPadraoDasAcoes: Readonly<Record<AcaoComPadrao, readonly Papel[]>> = {
  frotaReceber: ['Operacional'],
  frotaLiberarKm: ['Operacional'],
  frotaCorrigirKm: [],
  frotaBaixaPropria: [],
  fichaBanco: ['RH'],
  dpParametros: ['RH', 'Financeiro'],
  escalaLiberarTrava: ['RH', 'Operacional'],
  escalaTrocaLancar: ['RH', 'Operacional'],
  escalaTrocaAprovar: ['RH', 'Operacional'],
  escalaTrocaPedir: ['Colaborador'],
  escalaReporFalta: ['RH'],
  escalaMarcarFalta: ['RH', 'Operacional'],
  escalaAprovarFalta: ['RH'],
  beneficiosLiberarDireito: [],
  portalPedidosVer: ['RH'],
  portalPedidosResponder: ['RH'],
  portalPedidosConfigurar: [],
  rondaExcluirRegistro: [],
  eventosLinksGerir: [],
  folhaRefazerAfastamento: [],
  patrimonioMover: ['RH', 'Operacional', 'Financeiro'],
  patrimonioBaixa: [],
  almoxReceber: ['RH', 'Operacional', 'Financeiro', 'Suprimentos'],
  almoxEntregar: ['RH', 'Operacional', 'Financeiro', 'Suprimentos'],
  almoxAjustar: [],
}

/** Ações cujos papéis padrão a empresa pode trocar pelos seus. */
export const acoesQueAEmpresaAjusta: ReadonlySet<string> = new Set<AcaoComPadrao>([
  'escalaLiberarTrava',
  'escalaTrocaLancar',
  'escalaTrocaAprovar',
  'escalaTrocaPedir',
  'escalaReporFalta',
  'escalaMarcarFalta',
  'escalaAprovarFalta',
  'portalPedidosVer',
  'portalPedidosResponder',
  'portalPedidosConfigurar',
  'rondaExcluirRegistro',
  'eventosLinksGerir',
  'patrimonioMover',
  'patrimonioBaixa',
  'almoxReceber',
  'almoxEntregar',
  'almoxAjustar',
])

/**
 * The keys define AcaoDeEstoque, and the catalogue reads its labels from here, so a wording is
 * changed in one place. A new key must also enter acoesEspeciais, or ehAcaoEspecial will answer
 * false for it.
 */
export const rotulosDasAcoesDeEstoque = {
  patrimonioMover: 'Entregar, receber e transferir bens',
  patrimonioBaixa: 'Dar baixa e reativar bens',
  almoxReceber: 'Dar entrada de material no almoxarifado',
  almoxEntregar: 'Entregar material e EPI (saída, devolução, transferência)',
  almoxAjustar: 'Ajustar estoque e lançar perda',
} as const
export type AcaoDeEstoque = keyof typeof rotulosDasAcoesDeEstoque

const movimentos: Readonly<Record<string, AcaoDeEstoque>> = {
  entrada: 'almoxReceber',
  saida: 'almoxEntregar',
  devolucao: 'almoxEntregar',
  transferencia: 'almoxEntregar',
  ajuste: 'almoxAjustar',
  perda: 'almoxAjustar',
}
/**
 * Kept apart from the table above because devolucao and transferencia occur in both with different
 * permissions: here they ask for patrimonioMover, there for almoxEntregar.
 */
const movimentosDePatrimonio: Readonly<Record<string, AcaoDeEstoque>> = {
  entrega: 'patrimonioMover',
  devolucao: 'patrimonioMover',
  transferencia: 'patrimonioMover',
  baixa: 'patrimonioBaixa',
  reativacao: 'patrimonioBaixa',
}
/**
 * The own-key check keeps inherited names out: plain indexing with 'constructor' would return a
 * function from Object.prototype, typed as if it were an action. A type that is not listed gives
 * undefined.
 */
const buscar = (tabela: Readonly<Record<string, AcaoDeEstoque>>, tipo: string) =>
  Object.hasOwn(tabela, tipo) ? tabela[tipo] : undefined

/**
 * 'perda' gives 'almoxAjustar'; 'baixa', which belongs to the other table, gives undefined, and
 * the caller has to settle what that means.
 */
export const permissaoDoMovimento = (tipo: string): AcaoDeEstoque | undefined => buscar(movimentos, tipo)
export const permissaoDoMovimentoDePatrimonio = (tipo: string): AcaoDeEstoque | undefined =>
  buscar(movimentosDePatrimonio, tipo)

export interface AreaDeAcoes {
  /**
   * Joined by plain string equality with area in AcaoDoCatalogo. The compiler does not compare the
   * two, so a different spelling leaves the area without actions.
   */
  area: string
  titulo: string
  descricao: string
  /** Telas que tornam a área útil; null: vale sempre. */
  modulosQueAtivam: readonly string[] | null
}

/**
 * A module may open more than one area: 'funcionarios' is under ponto and dp, 'aprovacoes' under
 * beneficios and financeiro.
 */
export const areasDasAcoes: readonly AreaDeAcoes[] = [
  {
    area: 'cadastros',
    titulo: 'Cadastros e relatórios',
    descricao: 'O que a pessoa faz nas telas que abre',
    modulosQueAtivam: null,
  },
  {
    area: 'ponto',
    titulo: 'Ponto',
    descricao: 'Correções no espelho e na frequência',
    modulosQueAtivam: ['espelho-ponto', 'ponto-auditoria', 'ponto-tempo-real', 'presenca-em-lote', 'funcionarios'],
  },
  {
    area: 'escala',
    titulo: 'Escala',
    descricao: 'Trocas, faltas e a trava da escala',
    modulosQueAtivam: ['escalas', 'agenda-escala', 'postos', 'minha-escala'],
  },
  {
    area: 'dp',
    titulo: 'Departamento pessoal',
    descricao: 'Dados bancários, parâmetros e folha',
    modulosQueAtivam: ['funcionarios', 'prefolha', 'fechamento-folha', 'beneficios'],
  },
  {
    area: 'beneficios',
    titulo: 'Benefícios',
    descricao: 'Aprovação e liberação de pedidos',
    modulosQueAtivam: ['vt-vr', 'beneficios-pedidos', 'beneficios-conta-corrente', 'aprovacoes'],
  },
  {
    area: 'portal',
    titulo: 'Pedidos do portal',
    descricao: 'O que os colaboradores pedem pelo portal',
    modulosQueAtivam: ['portal-pedidos', 'portal-colaborador'],
  },
  {
    area: 'rondas',
    titulo: 'Rondas',
    descricao: 'Registros das rondas feitas',
    modulosQueAtivam: ['rondas'],
  },
  {
    area: 'frota',
    titulo: 'Frota',
    descricao: 'Retirada, devolução e quilometragem dos veículos',
    modulosQueAtivam: ['frota', 'vistoria-frota'],
  },
  {
    area: 'patrimonio',
    titulo: 'Patrimônio e almoxarifado',
    descricao: 'Bens, material e EPI',
    modulosQueAtivam: ['almoxarifado', 'equipamentos', 'auditoria-posto', 'ler-codigo', 'compras'],
  },
  {
    area: 'financeiro',
    titulo: 'Financeiro',
    descricao: 'Aprovação de pagamentos',
    modulosQueAtivam: ['despesas', 'aprovacoes'],
  },
  {
    area: 'eventos',
    titulo: 'Eventos',
    descricao: 'Links de cadastro e de convite',
    modulosQueAtivam: ['eventos', 'prestadores'],
  },
]

export interface AcaoDoCatalogo {
  /**
   * Can be a general action too: 'inserir', 'pontoEditar' and 'financeiroAprovarPagamento' are not
   * in acoesEspeciais, so AcaoEspecial would be too narrow a type.
   */
  chave: string
  rotulo: string
  ajuda: string
  area: string
}

/**
 * Stamps the same area on every tuple, so each group in the catalogue states it once. The tuples
 * are positional and hold three strings, so swapping two of them still compiles.
 */
const naArea = (area: string, acoes: readonly [chave: string, rotulo: string, ajuda: string][]): AcaoDoCatalogo[] =>
  acoes.map(([chave, rotulo, ajuda]) => ({ chave, rotulo, ajuda, area }))

/** O que se oferece a quem dá os direitos: só a ação a que alguma tela ou o servidor já obedece. */
export const catalogoDeAcoes: readonly AcaoDoCatalogo[] = [
  ...naArea('cadastros', [
    ['inserir', 'Inserir dados', 'Criar registros novos nas telas que abre'],
    ['editar', 'Editar', 'Mudar registros que já existem'],
    ['excluir', 'Excluir', 'Apagar registros, sempre com trilha'],
  ]),
  ...naArea('ponto', [
    ['pontoEditar', 'Alterar o ponto', 'Lançar, ajustar e desconsiderar batidas, com motivo'],
    ['pontoLancarFalta', 'Lançar falta no ponto', 'Marcar o dia como falta no espelho e na pré-folha'],
  ]),
  ...naArea('escala', [
    ['escalaLiberarTrava', 'Liberar a trava da escala', 'Escalar por emergência acima do limite, com motivo'],
    ['escalaTrocaLancar', 'Lançar troca de escala', 'Registrar trocas e remanejamentos pela central'],
    ['escalaMarcarFalta', 'Lançar falta na Agenda', 'Dizer que a pessoa escalada não veio'],
    ['escalaAprovarFalta', 'Aprovar falta', 'Confirmar a falta marcada pela operação'],
  ]),
  ...naArea('dp', [
    ['fichaBanco', 'Mudar dados bancários da ficha', 'Banco, agência e conta de quem já está cadastrado'],
    ['dpParametros', 'Mudar os Parâmetros DP', 'Regras da folha, dos benefícios e das operadoras'],
    [
      'folhaRefazerAfastamento',
      'Recalcular por afastamento o mês já pago',
      'Refazer a conta de um mês pago quando chega um afastamento',
    ],
  ]),
  ...naArea('beneficios', [
    ['beneficiosAprovarPedido', 'Aprovar pedido de benefício', 'Liberar o pedido do mês para ir à operadora'],
    [
      'beneficiosLiberarDireito',
      'Liberar compra acima do direito do mês',
      'Comprar mais do que a pessoa tem a receber, com motivo',
    ],
  ]),
  ...naArea('portal', [
    ['portalPedidosVer', 'Ver os pedidos do portal', 'Abrir a fila de pedidos dos colaboradores'],
    ['portalPedidosResponder', 'Responder pedidos do portal', 'Aceitar, recusar e pedir o que falta'],
    ['portalPedidosConfigurar', 'Configurar os pedidos do portal', 'Tipos de pedido, prazos e quem responde'],
  ]),
  ...naArea('rondas', [
    ['rondaExcluirRegistro', 'Excluir registro de ronda', 'Apagar uma ronda feita, com motivo e trilha'],
  ]),
  ...naArea('frota', [
    ['frotaReceber', 'Confirmar retirada e devolução', 'Receber o veículo e conferir a vistoria'],
    ['frotaLiberarKm', 'Liberar km fora do esperado', 'Aceitar a próxima vistoria com km menor que o último'],
    ['frotaCorrigirKm', 'Corrigir o hodômetro', 'Mudar a quilometragem do veículo, com motivo'],
    ['frotaBaixaPropria', 'Confirmar a própria vistoria', 'Dar baixa na vistoria que a própria pessoa fez'],
  ]),
  ...naArea('patrimonio', [
    ['patrimonioMover', rotulosDasAcoesDeEstoque.patrimonioMover, 'Passar um bem de uma pessoa ou posto para outro'],
    ['patrimonioBaixa', rotulosDasAcoesDeEstoque.patrimonioBaixa, 'Tirar um bem de uso ou trazê-lo de volta'],
    ['almoxReceber', rotulosDasAcoesDeEstoque.almoxReceber, 'Registrar o que chegou, com ou sem pedido de compra'],
    ['almoxEntregar', rotulosDasAcoesDeEstoque.almoxEntregar, 'Tudo o que muda de mão sem mudar a conta do estoque'],
    ['almoxAjustar', rotulosDasAcoesDeEstoque.almoxAjustar, 'Mudar o saldo sem entrada nem saída'],
  ]),
  ...naArea('financeiro', [
    [
      'financeiroAprovarPagamento',
      'Aprovar pagamento de qualquer faixa',
      'Vale para quem é Admin ou Financeiro, no segundo nível também',
    ],
  ]),
  ...naArea('eventos', [
    ['eventosLinksGerir', 'Gerir os links de eventos', 'Trocar, pausar e liberar links de cadastro e de convite'],
  ]),
]

export const acoesDaArea = (area: string): AcaoDoCatalogo[] => catalogoDeAcoes.filter(a => a.area === area)

/**
 * True when the area has no module list, when no modules are given, or when the two lists share at
 * least one. For 'frota', ['vistoria-frota', 'rondas'] gives true and ['rondas'] gives false,
 * while [] or null gives true.
 */
export function areaAtivaParaModulos(area: string, modulos?: readonly string[] | null): boolean {
  // An unknown area gives undefined and 'cadastros' gives null; both are falsy, so both count as
  // open below.
  const ativam = areasDasAcoes.find(a => a.area === area)?.modulosQueAtivam
  return !ativam || !modulos?.length || modulos.some(m => ativam.includes(m))
}
