import type { MudancaDeDocumento, OutroRegistro, Procura, TabelaDeAcesso } from '@nuvem/comum/acesso'
import { ehCriacao, mudou } from '@nuvem/comum/mudanca'
import { semUso } from '@nuvem/comum/semUso'
import type { DadosCrus } from '@nuvem/comum/valores'
import { ehDeFichaJuntada } from '@/cadastro/ficha/fichaJuntada'
import { agoraEmISO } from '@/data/calendario/fuso'
import { pluralizar } from '@/data/texto/basico'
import {
  type Ator,
  acaoDaMudanca,
  atorPode,
  atorPodeAcompanhar,
  atorPodeMudar,
  doServidor,
  leituraDe,
  temPapel,
} from '@/sessao/permissoes/ator'
import { assinaOsCampos } from '@/sessao/permissoes/autoria'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { EQUIPE } from '@/sessao/permissoes/conjuntos'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { trocaPix, veValores } from '@/sessao/permissoes/direitos'
import { acessoDaNoite } from './acessoDaNoite'
import { CAMPOS_DO_ROSTO_LEVE, ROSTOS_LEVES } from './ajustes/rostosLeves'
import { cuidaDaAgenda, cuidaDaOperacao, mudaOsAjustes } from './direitos'
import { escreveAcessoDeTerceiro } from './fornecedores/regraDosAcessos'
import { CAMPOS_DO_PIX, cuidaDosPrestadores, temChave, trocaOCpfDaChave } from './prestadores/pixDoPrestador'
import { CONFIG_DO_RECIBO } from './recibo/chaveDoRecibo'
import { tambemDoDesligado } from './tabletDaPorta'
import { CAMPOS_DA_LISTA } from './tipos'

/** Apagar a casa ou o contratante de que alguma noite ainda fala deixaria a noite sem dono. */
const semNoites =
  (campo: 'localId' | 'clienteId', comoSeDiz: string) =>
  (quem: Ator, mudanca: MudancaDeDocumento, _outro: OutroRegistro, procurar?: Procura): boolean =>
    daEquipe(quem, mudanca) &&
    semUso(mudanca, procurar, [
      {
        colecao: 'eventos_em_lista',
        campo,
        frase: quantas => `${pluralizar(quantas, 'noite fala', 'noites falam')} ${comoSeDiz}`,
      },
    ])

/** Quem aprova uma chave compara a foto da ficha com a de quem a pediu: há quanto tempo ela lá está, só o servidor o diz. */
const dataDaFoto = (_: Ator, pedidos: DadosCrus): DadosCrus =>
  ['fotoUrl', 'biometriaAtualizadaEm'].some(campo => Object.hasOwn(pedidos, campo))
    ? { biometriaAtualizadaEm: agoraEmISO() }
    : {}

const FORA_DO_TABLET = [
  'pixTipo',
  'pixChave',
  'pixTitular',
  'endereco',
  'email',
  'observacoes',
  'dataNascimento',
  'alteracaoPendente',
  'pixAlteradoPeloLink',
  'pixTrocadoNaFicha',
  'camposExtras',
  'motivoBloqueio',
  'diariaPadraoCentavos',
  'fotoUrl',
]

/** Para onde vai o dinheiro de quem já o recebe só muda pela mão de quem cuida disso. Apagar é do servidor. */
const escrevePrestador = (quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro, procurar?: Procura): boolean =>
  mudanca.depois !== null &&
  // O id abre a pasta dos papéis: com o de uma ficha, ele abriria os de quem trabalha noutra empresa.
  (mudanca.antes !== null || !(outro('funcionarios', mudanca.id) || ehDeFichaJuntada(mudanca.id, procurar))) &&
  cuidaDosPrestadores(quem) &&
  atorPodeMudar(quem, mudanca) &&
  (!temChave(mudanca.antes) ||
    trocaPix(quem) ||
    !(CAMPOS_DO_PIX.some(campo => mudou(mudanca, campo)) || trocaOCpfDaChave(mudanca.antes, mudanca.depois.cpf)))

const ehTablet = ({ role }: Ator) => role === 'Dispositivo'

const daEquipe = (quem: Ator, mudanca: MudancaDeDocumento): boolean => cuidaDaOperacao(quem, acaoDaMudanca(mudanca))
const deQuemVeValores = (quem: Ator, mudanca: MudancaDeDocumento): boolean =>
  veValores(quem) && atorPodeMudar(quem, mudanca)

export const acesso: TabelaDeAcesso<Ator> = {
  // O servidor refaz, sobre o que está guardado, a conta que a página mostrou.
  eventos: {
    ...doServidor('eventos'),
    // Com os códigos se fazem os links: quem os tem convida por ordem de chegada, ou assina pela casa.
    ocultos: quem => (cuidaDaAgenda(quem) ? [] : ['assinaturaToken', 'assinaturaEmpresaTokenHash', 'conviteToken']),
    indices: [['data'], ['localId', 'data'], ['clienteId', 'data']],
  },
  // As listas que só contam noites não trazem a equipe de cada uma.
  eventos_em_lista: {
    ...doServidor('eventos_em_lista'),
    copiaDe: { colecao: 'eventos', campos: CAMPOS_DA_LISTA },
    indices: [['data'], ['localId'], ['clienteId']],
  },
  eventos_valores: { ...doServidor('eventos_valores'), indices: [['data']] },
  eventos_assinaturas: { ...doServidor('eventos_assinaturas'), indices: [['eventoId']] },
  eventos_locais: {
    ...leituraDe('eventos_locais'),
    escreve: semNoites('localId', 'desta casa: desative-a em vez de a apagar.'),
  },
  eventos_clientes: {
    ...leituraDe('eventos_clientes'),
    escreve: semNoites('clienteId', 'deste contratante: desative-o em vez de o apagar.'),
  },
  eventos_rotas: {
    ...leituraDe('eventos_rotas'),
    escreve: daEquipe,
    esvaziaPelaConta: [{ campo: 'supervisorUid', saem: ['supervisorNome'] }],
  },
  eventos_precos: { ...leituraDe('eventos_precos'), escreve: deQuemVeValores },
  eventos_modelos: {
    ...leituraDe('eventos_modelos'),
    ocultos: quem => (veValores(quem) ? [] : ['valores']),
    escreve: deQuemVeValores,
  },

  prestadores: {
    ...leituraDe('prestadores'),
    // O tablet da porta pode ser levado: fica só com o que usa para deixar entrar.
    ocultos: quem => (ehTablet(quem) ? FORA_DO_TABLET : []),
    escreve: escrevePrestador,
    assina: dataDaFoto,
    soServidor: [
      'alteracaoPendente',
      'pedidoDecidido',
      'pixAlteradoPeloLink',
      'pixTrocadoNaFicha',
      'antifraudeLiberadoPor',
      'antifraudeLiberadoEm',
      'juntadaEm',
      'juntadaPor',
      'juntadaQuando',
    ],
    indices: [['cpf'], ['nome'], ['alteracaoPendente.em'], ['juntadaEm']],
  },
  prestadores_historico: {
    ...leituraDe('prestadores_historico'),
    escreve: (quem, mudanca) => cuidaDosPrestadores(quem) && ehCriacao(mudanca) && mudanca.depois?.porUid === quem.uid,
    assina: assinaOsCampos({ por: 'nome', em: 'hora' }),
    indices: [['prestadorId', 'em']],
  },
  prestadores_fiscal: {
    ...leituraDe('prestadores_fiscal'),
    escreve: (quem, mudanca) => veValores(quem) && atorPodeAcompanhar(quem, mudanca),
  },
  prestadores_links: doServidor('prestadores_links'),
  cadastro_bloqueios: { ...doServidor('cadastro_bloqueios'), ocultos: () => ['pendente'] },

  // Os tablets das portas comparam rostos com estes números, em poucos registros, e não com a base inteira.
  biometria_eventos_leve: {
    ...doServidor('biometria_eventos_leve'),
    copiaDe: { colecao: 'biometria_eventos', campos: CAMPOS_DO_ROSTO_LEVE, reune: ROSTOS_LEVES },
  },

  terceiros: {
    ...leituraDe('terceiros'),
    // Com ele se abre, e se muda, a equipe do fornecedor.
    ocultos: ({ role, permissoes, isSuperAdmin }) =>
      podeAbrir(role, 'eventos-fornecedores', permissoes, isSuperAdmin) ? [] : ['linkToken'],
    escreve: daEquipe,
    indices: [['linkToken']],
  },
  terceiros_pessoas: {
    ...leituraDe('terceiros_pessoas'),
    escreve: daEquipe,
    soServidor: ['temRosto'],
    indices: [['empresaId']],
  },
  terceiros_credenciais: {
    ...doServidor('terceiros_credenciais'),
    indices: [['eventoId'], ['pessoaId'], ['empresaId'], ['localId', 'eventoData']],
  },
  terceiros_rostos: doServidor('terceiros_rostos'),
  terceiros_segredos: doServidor('terceiros_segredos'),
  terceiros_acessos: {
    ...leituraDe('terceiros_acessos'),
    escreve: tambemDoDesligado(escreveAcessoDeTerceiro),
    indices: [['eventoData'], ['eventoId'], ['localId', 'eventoData'], ['credencialId', 'em']],
  },

  ...acessoDaNoite,
}

const mudaACobranca = (quem: Ator): boolean => mudaOsAjustes(quem) || (veValores(quem) && atorPode(quem, 'editar'))
const leOsAjustes = (quem: Ator): boolean => temPapel(quem, ...EQUIPE)

export const config: RegrasDeConfig = {
  eventos: { le: quem => leOsAjustes(quem) || ehTablet(quem), escreve: mudaOsAjustes },
  'eventos.assinaturaEmpresa': { le: leOsAjustes, escreve: mudaOsAjustes },
  // Quem cuida do dinheiro diz que empresa cobra, e o que a carta leva.
  'eventos.empresaEmissoraId': { escreve: mudaACobranca },
  'eventos.empresaEmissoraAlteradaPor': { escreve: mudaACobranca },
  'eventos.empresaEmissoraAlteradaEm': { escreve: mudaACobranca },
  'eventos.envioDaFaturaPadrao': { escreve: mudaACobranca },
  eventos_modelos: { le: leOsAjustes, escreve: mudaOsAjustes },
  eventos_links: { le: leOsAjustes, escreve: () => false },
  terceiros: { le: leOsAjustes, escreve: mudaOsAjustes },
  // Quem liga o desconto muda o que cada pessoa recebe: só o Admin.
  [CONFIG_DO_RECIBO]: { le: leOsAjustes },
}
