/*
 * Decides who may read and change the data behind conversations, notices, support, team location
 * and published papers. For a collection, `le` answers whether an actor may read it at all,
 * `linhas` returns the filters that narrow what that actor gets, and `escreve` judges one change
 * by its id and its before and after states. Fields named in `herda` are taken from another
 * document, so a message can be filtered by what its conversation holds. The helpers above the
 * tables build rules shared by several collections; settings documents and stored files have
 * tables of their own at the end.
 */
import type { CampoHerdado, MudancaDeDocumento, RegraDaColecao, TabelaDeAcesso } from '@nuvem/comum/acesso'
import type { RegrasDeArquivos } from '@nuvem/comum/arquivos'
import type { Filtro } from '@nuvem/comum/consulta'
import { ehCriacao, naoApaga, soMudou } from '@nuvem/comum/mudanca'
import { CAMPOS_DO_RESUMO } from '@/data/papel/papeisRespondidos'
import { administraAEmpresaToda } from '@/sessao/permissoes/alcance'
import { type Ator, atorPodeMudar, cuidaDaPlataforma, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import { assinaOsCampos } from '@/sessao/permissoes/autoria'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { QUEM_TRABALHA } from '@/sessao/permissoes/conjuntos'
import { type ColecaoConhecida, leColecaoInteira } from '@/sessao/permissoes/dados'
import { estaAoAlcance, herancasDosLimites, limitesDaPessoa } from '@/sessao/permissoes/limites'
import { DOCUMENTO_DO_ATENDIMENTO } from './atender/robo/atendimento'
import { ehNota } from './avaliar/notas'
import { areasDaPessoa } from './avisar/areasDaPessoa'
import { DOCUMENTO_DOS_CANAIS } from './avisar/canais'
import { DOCUMENTO_DA_CONEXAO, DOCUMENTO_DOS_ENVIOS } from './conversas/conexao'
import { escreveConversa, juntaLeitura } from './conversas/regrasDeGravacao'
import { abreTela, atende, conversasQueVe, etiquetaDaPessoa } from './conversas/visibilidade'
import { abreOEscritorio, ehAdmin, podeCriarGrupo, podeCuidar, tiposDeGrupo } from './escritorio/direitos'
import { gravaAdesao, gravaDocumentoPublicado, publica } from './publicados/regrasDeGravacao'
import { escreveMensagem } from './recados/regrasDeGravacao'
import { anexosDoSuporte } from './suporte/pastaDosAnexos'
import { juntaLeituraDoAviso } from './telefone/regrasDeGravacao'

/**
 * Ignores who is asking and answers false, so a super admin is refused as well. It mostly stands
 * in `escreve`, but `wa_eventos` and `wa_qr_ajustes` also use it as `le`, which closes their
 * reading through this table.
 */
const soOServidor = () => false

/** Cada um continua a ler só as espécies de papel que já lia. */
const dosRespondidos = (colecao: ColecaoConhecida) => ({
  ...leituraDe(colecao),
  // Replaces the `linhas` that came with the spread, so the collection's own filters have to be
  // called again here or they would be lost. Whoever may not read `documentos_publicados` gets one
  // filter more and is left with the rows whose `colecao` is 'contracheques'. `porId` is handed on
  // untouched.
  linhas: (quem: Ator, porId?: boolean): Filtro[] => [
    ...leituraDe(colecao).linhas(quem, porId),
    ...(leituraDe('documentos_publicados').le(quem) ? [] : [['colecao', '==', 'contracheques'] satisfies Filtro]),
  ],
  escreve: soOServidor,
})

/**
 * Carries no `linhas`: `wa_fila` and `avisos_a_pessoas` spread it and add their own, so being an
 * admin opens the collection but does not lift the person's limits.
 */
const soDoAdmin = { le: ehAdmin, escreve: soOServidor }

/**
 * The field keeps the same name on both sides: 'visivelPara' becomes a field `visivelPara` on the
 * message, read from the `wa_conversas` document that `conversaId` points to. That sameness is
 * what lets `wa_mensagens` use `conversasQueVe`, the very filter function of the conversations.
 */
const daConversa = (campo: string): CampoHerdado => ({ campo, de: 'wa_conversas', por: 'conversaId', valor: campo })

/** Só quem mexe na conexão lê o que houve com ela; sem uma lista dessas pessoas, os administradores. */
const DOS_GESTORES: CampoHerdado = { campo: 'veem', de: 'wa_qr_gestores', por: 'gestoresId', valor: 'veem' }
/**
 * The list is never empty, because the person's own tag is in it for everyone. An admin searches
 * for two values, 'admin' and that tag, and needs just one of them to be in `veem`; anyone else
 * searches for the tag alone.
 */
const comoGestor = (quem: Ator): Filtro[] => [
  ['veem', 'array-contains-any', [...(ehAdmin(quem) ? ['admin'] : []), etiquetaDaPessoa(quem.uid)]],
]
/**
 * Passing `le` is not enough here: the rows are still matched against `veem`, for admins too,
 * unlike in `wa_qr_gestores`. The `veem` being matched is inherited through `gestoresId`. Each
 * argument is one index, so a call with two lists declares two indexes.
 */
const dosGestores = (...indices: string[][]): RegraDaColecao<Ator> => ({
  le: podeCuidar,
  linhas: comoGestor,
  escreve: soOServidor,
  herda: [DOS_GESTORES],
  indices,
})

/** A equipe da plataforma atende todos; quem administra a empresa toda vê os dela, e cada um, os seus. */
const DO_SUPORTE: Pick<RegraDaColecao<Ator>, 'le' | 'linhas' | 'escreve'> = {
  // Any role will do, since the narrowing is left to `linhas`. An account whose role is null gets
  // in only as a super admin.
  le: quem => quem.isSuperAdmin || quem.role !== null,
  // Goes from the widest view to the narrowest, and the first case that fits decides.
  linhas(quem) {
    // An empty list means no filter, hence the requests of every company. This has to come before
    // the company filter, which would otherwise confine the platform team to its own `orgId`.
    if (cuidaDaPlataforma(quem)) return []
    // The company filter stays in both remaining cases; `autorUid` is added to it and does not
    // replace it.
    const daEmpresa: Filtro[] = [['orgId', '==', quem.orgId]]
    return administraAEmpresaToda(quem) ? daEmpresa : [...daEmpresa, ['autorUid', '==', quem.uid]]
  },
  escreve: soOServidor,
}

/** A central chama e avisa; a pessoa só marca, no que é para ela, que atendeu ou leu. */
const daCentralParaUm = (colecao: ColecaoConhecida, marca: string) => ({
  ...leituraDe(colecao),
  // There are two separate ways in. The person may write to the document whose id is their own
  // uid, and then only the marked field may differ: with 'lidoEm', a change that also touched the
  // text would fail `soMudou`. Otherwise the actor must read the whole collection and also have
  // the right to change it; one without the other is refused.
  escreve: (quem: Ator, mudanca: MudancaDeDocumento) =>
    (mudanca.id === quem.uid && soMudou(mudanca, [marca])) ||
    (leColecaoInteira(colecao, quem) && atorPodeMudar(quem, mudanca)),
})

/** No mapa da central só aparece quem trabalha: um cliente, ou o portal de um colaborador, não se põe nele. */
const dizOndeEsta = (quem: Ator, { depois }: MudancaDeDocumento): boolean =>
  temPapel(quem, ...QUEM_TRABALHA) && depois?.uid === quem.uid

/** De que empresa é quem se vê no mapa sabe-se pela ficha. A conta sem ficha é de todas. */
const assinaOndeEsta = ({ perfil }: Ator) => ({ funcionarioId: perfil?.funcionarioId || null })

/**
 * Where an entry starts with a spread, the fields after it win, so moving the spread down would
 * bring back the shared rule. The indexes follow the filters: in `emails_enviados` an admin's list
 * can use ['em'], while the others always carry a filter on `area` and need ['area', 'em']. When
 * `linhas` gains a filter, look at `indices` too.
 */
export const acesso: TabelaDeAcesso<Ator> = {
  wa_conversas: {
    le: atende,
    linhas: conversasQueVe,
    herda: herancasDosLimites('wa_conversas'),
    escreve: escreveConversa,
    junta: juntaLeitura,
    indices: [
      ['visivelPara[]', 'ultimaMsgEm'],
      ['visivelPara[]', 'naoLidas'],
      ['visivelPara[]', 'status', 'ultimaMsgEm'],
      ['ultimaMsgEm'],
      ['naoLidas'],
      ['status', 'ultimaMsgEm'],
      // Quem só cuida de algumas empresas: sem estes, cada lista lê as conversas de todas.
      ['visivelPara[]', 'empresaDaPessoa', 'ultimaMsgEm'],
      ['visivelPara[]', 'empresaDaPessoa', 'naoLidas'],
      ['visivelPara[]', 'empresaDaPessoa', 'status', 'ultimaMsgEm'],
      ['empresaDaPessoa', 'ultimaMsgEm'],
      ['empresaDaPessoa', 'naoLidas'],
      ['empresaDaPessoa', 'status', 'ultimaMsgEm'],
      ['userId'],
      ['funcionarioId'],
      ['janelaClienteEm'],
    ],
  },
  wa_mensagens: {
    le: atende,
    linhas: conversasQueVe,
    escreve: soOServidor,
    herda: [daConversa('visivelPara'), daConversa('funcionarioId'), ...herancasDosLimites('wa_mensagens')],
    indices: [['conversaId', 'em'], ['wamid'], ['respondeA'], ['funcionarioId']],
  },
  wa_eventos: { le: soOServidor, escreve: soOServidor },
  wa_contatos: {
    // Either right is enough, and as there is no `linhas` here, both lead to the same contacts.
    le: quem => abreTela(quem, 'whatsapp') || abreOEscritorio(quem),
    escreve: soOServidor,
    indices: [['recebeMassa']],
  },
  wa_fila: {
    ...soDoAdmin,
    // Added on top of `soDoAdmin`, so an admin who looks after some companies only is still held
    // to them.
    linhas: quem => limitesDaPessoa('wa_fila', quem),
    indices: [['criadoEm'], ['estado', 'criadoEm'], ['chave', 'estado'], ['refId']],
  },

  wa_qr_conversas: {
    le: abreOEscritorio,
    // Who opens the office is not filtered by conversation tags, as happens in `wa_conversas`; the
    // person's limits are the only narrowing, and the inherited fields below exist to serve them.
    linhas: quem => limitesDaPessoa('wa_qr_conversas', quem),
    herda: herancasDosLimites('wa_qr_conversas'),
    escreve: soOServidor,
    indices: [
      ['ultimaMsgEm'],
      ['naoLidas'],
      ['empresaDaPessoa', 'ultimaMsgEm'],
      ['empresaDaPessoa', 'naoLidas'],
      ['funcionarioId'],
    ],
  },
  wa_qr_mensagens: {
    le: abreOEscritorio,
    // The limits are asked for under this collection's own name, and `herda` must use the same
    // name so that the fields they filter on are there.
    linhas: quem => limitesDaPessoa('wa_qr_mensagens', quem),
    escreve: soOServidor,
    herda: [
      { campo: 'funcionarioId', de: 'wa_qr_conversas', por: 'conversaId', valor: 'funcionarioId' },
      ...herancasDosLimites('wa_qr_mensagens'),
    ],
    indices: [['conversaId', 'em'], ['funcionarioId']],
  },
  wa_qr_estado: { le: abreOEscritorio, escreve: soOServidor },
  wa_qr_ajustes: { le: soOServidor, escreve: soOServidor },
  wa_qr_grupos: {
    le: podeCriarGrupo,
    // The two filters add up. The group type binds only those who are not admins, while the
    // person's limits bind admins as well.
    linhas: quem => [
      ...(ehAdmin(quem) ? [] : [['tipo', 'in', tiposDeGrupo(quem)] satisfies Filtro]),
      ...limitesDaPessoa('wa_qr_grupos', quem),
    ],
    herda: herancasDosLimites('wa_qr_grupos'),
    escreve: soOServidor,
    indices: [['criadoEm'], ['tipo', 'criadoEm'], ['modo'], ['jid']],
  },
  wa_qr_gestores: {
    le: podeCuidar,
    // An admin sees every list of managers, including those without the 'admin' tag; anyone else
    // sees only the lists that carry their own tag.
    linhas: quem => (ehAdmin(quem) ? [] : comoGestor(quem)),
    escreve: soOServidor,
  },
  wa_qr_log: dosGestores(['em'], ['veem[]', 'em']),
  wa_qr_fila: dosGestores(
    ['estado', 'envio', 'criadoEm'],
    ['estado', 'criadoEm'],
    ['criadoEm'],
    ['grupoId'],
    ['tipo', 'tomadoEm'],
    ['veem[]', 'estado', 'criadoEm'],
  ),

  emails_enviados: {
    // Requiring at least one area also protects the filter below: whoever is not an admin and gets
    // past this point never sends an 'in' with an empty list.
    le: quem => ehAdmin(quem) || areasDaPessoa(quem).length > 0,
    // The area narrows by subject and the limits narrow by person, so someone with the right area
    // still misses the e-mails outside their limits.
    linhas: quem => [
      ...(ehAdmin(quem) ? [] : [['area', 'in', areasDaPessoa(quem)] satisfies Filtro]),
      ...limitesDaPessoa('emails_enviados', quem),
    ],
    escreve: soOServidor,
    indices: [['em'], ['area', 'em'], ['motivo']],
  },
  avisos_a_pessoas: {
    ...soDoAdmin,
    // Repeats the limits for this collection; the fields they need come from `herda` on the next
    // line.
    linhas: quem => limitesDaPessoa('avisos_a_pessoas', quem),
    herda: herancasDosLimites('avisos_a_pessoas'),
    indices: [['criadoEm'], ['funcionarioId']],
  },
  // Quem está nas listas daqui recebe os avisos de todas as empresas.
  config_privada: { le: ehAdmin, escreve: administraAEmpresaToda },

  '/pedidos_de_suporte': {
    ...DO_SUPORTE,
    indices: [
      ['situacao'],
      ['situacao', 'resolvidoEm'],
      ['orgId', 'situacao'],
      ['orgId', 'situacao', 'resolvidoEm'],
      ['orgId', 'autorUid', 'situacao'],
      ['orgId', 'autorUid', 'naoLidoPeloCliente'],
    ],
  },
  '/suporte_mensagens': { ...DO_SUPORTE, indices: [['pedidoId', 'em']] },

  equipe_localizacoes: {
    ...leituraDe('equipe_localizacoes'),
    assina: assinaOndeEsta,
    gravaForaDasLinhas: true,
    // Writing and deleting follow different rules. A position is written only by its owner: the
    // document id and the `uid` inside must both be theirs, and they need a working role. Deleting
    // belongs to whoever reads the whole collection, has that person within reach and may change
    // it; reach is measured on `antes`, because a deletion leaves no later state to look at.
    escreve: (quem, mudanca) =>
      naoApaga(mudanca)
        ? mudanca.id === quem.uid && dizOndeEsta(quem, mudanca)
        : leColecaoInteira('equipe_localizacoes', quem) &&
          estaAoAlcance('equipe_localizacoes', quem, { id: mudanca.id, dados: mudanca.antes! }) &&
          atorPodeMudar(quem, mudanca),
  },
  // O rastro conta por onde a pessoa andou: ninguém o reescreve depois.
  equipe_rastro: {
    ...leituraDe('equipe_rastro'),
    assina: assinaOndeEsta,
    gravaForaDasLinhas: true,
    // Only creation passes, so updates and deletions are refused to everyone here. The id must
    // begin with the author's uid and an underscore: 'u1' may create 'u1_x' but not 'u12_x', which
    // a prefix without the underscore would let through.
    escreve: (quem, mudanca) =>
      ehCriacao(mudanca) && dizOndeEsta(quem, mudanca) && mudanca.id.startsWith(`${quem.uid}_`),
    indices: [['uid', 'dia'], ['dia']],
  },
  equipe_pings: daCentralParaUm('equipe_pings', 'atendidoEm'),
  equipe_avisos: {
    ...daCentralParaUm('equipe_avisos', 'lidoEm'),
    junta: juntaLeituraDoAviso,
    indices: [['alarme', 'lidoEm']],
  },

  mensagens: {
    ...leituraDe('mensagens'),
    escreve: escreveMensagem,
    indices: [
      ['threadUid', 'em'],
      ['threadUid', 'origem', 'lidaEm'],
    ],
  },
  // Quem lê as mensagens de uma pessoa lê também o resumo delas.
  mensagens_conversas: {
    ...leituraDe('mensagens'),
    escreve: soOServidor,
    indices: [['ultimaEm'], ['porLer.central']],
  },

  documentos_publicados: {
    ...leituraDe('documentos_publicados'),
    escreve: gravaDocumentoPublicado,
    assina: assinaOsCampos({ publicadoPor: 'nome' }),
    indices: [['funcionarioId', 'referencia']],
    longos: ['html'],
  },
  respostas_dos_publicados: {
    ...leituraDe('respostas_dos_publicados'),
    escreve: soOServidor,
    copiaDe: {
      colecao: 'documentos_publicados',
      campos: [
        'funcionarioId',
        'empresaId',
        'tipo',
        'referencia',
        'titulo',
        'publicadoEm',
        'abertoEm',
        'ciencia',
        'retrato',
      ],
    },
    indices: [['referencia', 'tipo', 'ciencia.resposta'], ['funcionarioId']],
  },
  portal_respostas_anteriores: {
    ...leituraDe('portal_respostas_anteriores'),
    // An earlier answer can be added by someone who publishes, but not altered or deleted
    // afterwards, not even by the same person.
    escreve: (quem, mudanca) => ehCriacao(mudanca) && publica(quem),
    indices: [['funcionarioId'], ['referencia', 'tipo', 'ciencia.resposta'], ['documentoId']],
  },
  papeis_respondidos: { ...dosRespondidos('papeis_respondidos'), indices: [['funcionarioId'], ['daPessoa']] },
  papeis_respondidos_resumos: {
    ...dosRespondidos('papeis_respondidos_resumos'),
    copiaDe: { colecao: 'papeis_respondidos', campos: CAMPOS_DO_RESUMO },
    indices: [['funcionarioId'], ['daPessoa']],
  },
  contracheques_adesao: { ...leituraDe('contracheques_adesao'), escreve: gravaAdesao },

  feedbacks: {
    ...leituraDe('feedbacks'),
    // A rating is checked once, when it is created, and cannot be edited later. `depois` may be
    // absent, hence the optional access: `ehNota` then receives undefined.
    escreve: (quem, mudanca) => ehCriacao(mudanca) && abreTela(quem, 'nps') && ehNota(mudanca.depois?.nota),
    indices: [['data']],
  },
}

/**
 * The keys are constants owned by each feature, so renaming a document there moves its rule along.
 * The first two documents refuse every write made through this table; the other two accept whoever
 * administers the whole company.
 */
export const config: RegrasDeConfig = {
  [DOCUMENTO_DA_CONEXAO]: { escreve: soOServidor },
  [DOCUMENTO_DOS_CANAIS]: { escreve: soOServidor },
  [DOCUMENTO_DOS_ENVIOS]: { escreve: administraAEmpresaToda },
  [DOCUMENTO_DO_ATENDIMENTO]: { escreve: administraAEmpresaToda },
}

/**
 * The rule for the folder lives next to the support code. The key starts with a slash, as do the
 * two support collections in `acesso`.
 */
export const arquivos: RegrasDeArquivos<Ator> = { '/suporte': anexosDoSuporte }
