/*
 * Declares who may read and write each fleet collection and its photos, which fields are signed by
 * the session, which belong to the server, and which names are emptied along with a person. It is
 * mostly a table: the small builders at the top produce the entries about names, and the write
 * rules come from the neighbouring module. A field added to a fleet record usually has to be
 * considered here too, above all when it holds a person's name or is written by the server.
 */
import type { NomePelaConta, TabelaDeAcesso } from '@nuvem/comum/acesso'
import type { RegraDeArquivos, RegrasDeArquivos } from '@nuvem/comum/arquivos'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { tamanhoMaximoDaFoto } from '@/data/fotos/limites'
import { type Ator, doServidor, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import { assinaOsCampos } from '@/sessao/permissoes/autoria'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { QUEM_TRABALHA } from '@/sessao/permissoes/conjuntos'
import {
  assinaAbastecimento,
  assinaLiberacaoDeKm,
  assinaManutencao,
  assinaVistoria,
  escreveAbastecimento,
  escreveAssinatura,
  escreveCondutor,
  escreveManutencao,
  escreveMulta,
  escreveVeiculo,
  escreveVistoria,
} from './regrasDeGravacao'

/**
 * Pairs the field that identifies the person with the names that go with it. Any other copy of the
 * name needs its own entry, since only the fields listed in 'saem' are covered.
 */
const DO_MOTORISTA: NomePelaConta = { campo: 'motoristaUid', saem: ['motoristaNome'] }
/** No telefone do posto, a conta não é de ninguém. */
const DE_QUEM_DISSE: NomePelaConta = { campo: 'funcionarioId', saem: ['motoristaNome'] }
const DE_QUEM_REGISTROU: NomePelaConta = { campo: 'criadoPorUid', saem: ['criadoPorNome'] }

/** Onde o registro repete o que é de uma vistoria, ou de um abastecimento, da pessoa. */
const daVistoria = (por: string, sai: string, campo = 'motoristaUid', colecao = 'vistorias'): NomePelaConta => ({
  campo,
  saem: [sai],
  de: { colecao, por },
})

/**
 * Gives two entries for the same name, because the person may be identified by the account or, on
 * the shared phone, by funcionarioId. For inspections the account is motoristaUid; for any other
 * collection it is criadoPorUid.
 */
const doMotorista = (por: string, sai: string, colecao = 'vistorias') => [
  daVistoria(por, sai, colecao === 'vistorias' ? 'motoristaUid' : 'criadoPorUid', colecao),
  daVistoria(por, sai, 'funcionarioId', colecao),
]

/**
 * Covers both ends of a maintenance, who opened it and who closed it; it is combined below with
 * the maintenance's own signing rule.
 */
const assinaQuemCuidou = assinaOsCampos({
  criadoPorUid: 'uid',
  criadoPorNome: 'nome',
  concluidaPorUid: 'uid',
  concluidaPorNome: 'nome',
})

/**
 * In veiculos, the flatMap yields four entries, two for each summary. For ultimaMensal, one goes
 * by ultimaMensal.motoristaUid and the other follows ultimaMensal.id to the inspection and looks
 * at its funcionarioId. In frota_assinaturas the link is the document's own id, which works only
 * while a signature is stored under the id of the record it signs.
 */
export const acesso: TabelaDeAcesso<Ator> = {
  veiculos: {
    ...leituraDe('veiculos'),
    escreve: escreveVeiculo,
    assina: assinaLiberacaoDeKm,
    soServidor: ['kmAtualEm', 'ultimaVistoria', 'ultimaMensal', 'manutencao', 'historicoKm'],
    esvazia: ['ultimaVistoria.funcionarioId', 'ultimaMensal.funcionarioId'],
    esvaziaPelaConta: ['ultimaVistoria', 'ultimaMensal'].flatMap(qual => [
      { campo: `${qual}.motoristaUid`, saem: [`${qual}.motoristaNome`] },
      daVistoria(`${qual}.id`, `${qual}.motoristaNome`, 'funcionarioId'),
    ]),
  },
  vistorias: {
    ...leituraDe('vistorias'),
    escreve: escreveVistoria,
    assina: assinaVistoria,
    // O que se conferiu no carro fica; quem o levou, só as multas ainda dizem, porque a lei pede o condutor.
    esvazia: ['funcionarioId'],
    esvaziaPelaConta: [
      DO_MOTORISTA,
      DE_QUEM_DISSE,
      { campo: 'aprovadorUid', saem: ['aprovadorNome'] },
      { campo: 'entrega.uid', saem: ['entrega.nome'] },
      ...doMotorista('comparadaCom.id', 'comparadaCom.motoristaNome'),
    ],
    soServidor: [
      'retiradaId',
      'devolucaoId',
      'foraDeOrdem',
      'retiradaAbertaId',
      'comparadaCom',
      'kmAntes',
      'paraConferir',
      'confirmacaoPropria',
      'conferenciaAutomatica',
      'kmOriginal',
      'correcoesKm',
      'leituraDoPainel',
      'leituraDoPainelPulada',
    ],
    indices: [['veiculoId', 'em'], ['veiculoId', 'tipo', 'em'], ['em'], ['status', 'em'], ['participantes[]', 'em']],
  },
  frota_assinaturas: {
    ...leituraDe('frota_assinaturas'),
    escreve: escreveAssinatura,
    esvaziaPelaConta: [
      ...doMotorista(CAMPO_ID, 'motorista'),
      daVistoria(CAMPO_ID, 'aprovador', 'aprovadorUid'),
      ...doMotorista(CAMPO_ID, 'motorista', 'abastecimentos'),
    ],
  },
  frota_estados: {
    ...doServidor('frota_estados'),
    esvaziaPelaConta: doMotorista('anterior.id', 'anterior.motoristaNome'),
  },
  abastecimentos: {
    ...leituraDe('abastecimentos'),
    escreve: escreveAbastecimento,
    assina: assinaAbastecimento,
    soServidor: ['pedidoDeReembolso'],
    esvazia: ['funcionarioId'],
    esvaziaPelaConta: [DO_MOTORISTA, DE_QUEM_DISSE, DE_QUEM_REGISTROU],
    indices: [['veiculoId', 'em'], ['em'], ['despesaCampoId'], ['participantes[]', 'em']],
  },
  frota_manutencoes: {
    ...leituraDe('frota_manutencoes'),
    escreve: escreveManutencao,
    // Both rules apply, and where they give the same field the second one wins because it is
    // spread last.
    assina: (quem, pedidos) => ({ ...assinaManutencao(quem, pedidos), ...assinaQuemCuidou(quem, pedidos) }),
    esvaziaPelaConta: [DE_QUEM_REGISTROU, { campo: 'concluidaPorUid', saem: ['concluidaPorNome'] }],
    indices: [['veiculoId', 'status'], ['status'], ['abertaEm'], ['concluidaEm'], ['criadoPorUid']],
  },
  frota_condutores: {
    ...leituraDe('frota_condutores'),
    escreve: escreveCondutor,
    assina: assinaOsCampos({ atualizadoPorUid: 'uid', atualizadoPorNome: 'nome' }),
  },
  frota_multas: {
    ...leituraDe('frota_multas'),
    escreve: escreveMulta,
    assina: assinaOsCampos({ criadoPorUid: 'uid', criadoPorNome: 'nome', indicadaPorNome: 'nome' }),
    indices: [['veiculoId'], ['infracaoEm']],
  },
}

/**
 * Everyone who works may read the fleet settings, not just those who manage them.
 */
export const config: RegrasDeConfig = {
  // O formulário da vistoria pergunta o que ele manda conferir.
  frota: { le: quem => temPapel(quem, ...QUEM_TRABALHA) },
}

/**
 * Used as the reading rule for photos and as the first half of the rule for sending them. The
 * other half compares the fourth piece of the path with the user's uid: in
 * orgs/x/vistorias/u1/r9/f.jpg, splitting by the slash leaves u1 at index 3.
 */
const trabalha = (quem: Ator): boolean => temPapel(quem, ...QUEM_TRABALHA)

/** "orgs/{ambiente}/{pasta}/{quem tirou}/{registro}/{foto}.jpg" */
const tirouAFoto = (quem: Ator, caminho: string): boolean => trabalha(quem) && caminho.split('/')[3] === quem.uid

/**
 * A foto pode chegar antes do registro que a cita, e depois dele vale como prova. Quem devolveu o carro vê também a avaria que
 * outro fotografou ao recebê-lo; quem cuida de uma empresa, só os carros dela.
 */
function fotosDe(colecao: 'vistorias' | 'abastecimentos', ...outras: 'frota_manutencoes'[]): RegraDeArquivos<Ator> {
  // The same list says which records can open the photo to a reader and which ones may cite it, so
  // the two never drift apart. Part 4 is the record's id in the path, counting from zero: r9 in
  // orgs/x/vistorias/u1/r9/f.jpg.
  const donas = [colecao, ...outras] as const
  return {
    le: trabalha,
    escreve: tirouAFoto,
    soComQuemLe: donas.map(dona => ({ colecao: dona, parte: 4 })),
    especies: ['imagem'],
    maximo: tamanhoMaximoDaFoto,
    umaVez: true,
    citadosEm: donas,
  }
}

/**
 * Inspection photos are also tied to maintenances, whereas refuelling photos belong to refuellings
 * alone. The keys are the folder names in the path, so renaming one means changing the functions
 * that build those paths.
 */
export const arquivos: RegrasDeArquivos<Ator> = {
  vistorias: fotosDe('vistorias', 'frota_manutencoes'),
  abastecimentos: fotosDe('abastecimentos'),
}
