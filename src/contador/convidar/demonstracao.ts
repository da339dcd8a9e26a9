/*
 * Builds the sample documents of the Central relative to the day it receives: its settings, an
 * active assistant, an expired invitation, some visits and the trail. The ids are fixed rather
 * than random, so the same sample produces the same paths. The vínculo of the sample contadora is
 * absent on purpose of data: abrirCentralDeExemplo writes it for her account.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { ACESSOS, type AcaoDaTrilha, CONFIG_DA_CENTRAL, CONFIG_GERAL, TRILHA, VINCULOS } from '../tipos'
import { ASSISTENTE_DE_EXEMPLO, CONTADORA_DE_EXEMPLO, EMPRESA_DO_CONTADOR } from './demonstracao/contadores'

const ADMIN = { origem: 'empresa', quemUid: null, quemNome: 'Helena Duarte' }
/**
 * The same address appears in the pending vínculo and in the trail entry of 30 days ago; the
 * invitation expired 23 days ago.
 */
const CONVIDADA = 'marta.reis@escritorio.example'

/**
 * The day count also forms the trail id, as in acesso-120, so two acts cannot share a day. The 120
 * and the 5 agree with ativadaEm and desde in abrirCentralDeExemplo.
 */
const ATOS: readonly [dias: number, acao: AcaoDaTrilha, alvo: string][] = [
  [120, 'ativar', ''],
  [119, 'convidar', CONTADORA_DE_EXEMPLO.nome],
  [100, 'convidar', ASSISTENTE_DE_EXEMPLO.nome],
  [20, 'desligar', ''],
  [5, 'ativar', ''],
]

function gerar(hoje: Dia) {
  // At 13:00 UTC it is 10:00 at UTC-3, so both readings fall on the same calendar day.
  const haDias = (dias: number) => new Date(`${somarDias(hoje, -dias)}T13:00:00Z`)
  const assistente = { orgId: 'demonstracao', perfil: 'assistente', empresas: [EMPRESA_DO_CONTADOR], validoAte: null }
  return [
    documento(CONFIG_DA_CENTRAL, { id: CONFIG_GERAL, duplaAprovacao: false }),
    documento(VINCULOS, {
      ...assistente,
      ...ASSISTENTE_DE_EXEMPLO,
      id: ASSISTENTE_DE_EXEMPLO.uid,
      email: 'caio.figueira@escritorio.example',
      situacao: 'ATIVO',
      crc: { numero: '131870/O-2', uf: 'RJ' },
    }),
    documento(VINCULOS, {
      ...assistente,
      id: 'convite-de-exemplo',
      uid: 'convite-de-exemplo',
      email: CONVIDADA,
      situacao: 'PENDENTE',
      conviteExpiraEm: haDias(23),
    }),
    ...[4, 3, 1].map(dias =>
      documento(ACESSOS, {
        ...ASSISTENTE_DE_EXEMPLO,
        id: `exemplo-${dias}`,
        empresas: assistente.empresas,
        em: haDias(dias),
        tipo: dias === 4 ? 'entrada' : 'sessao',
        origem: '203.0.113.24',
      }),
    ),
    ...[...ATOS, [30, 'convidar', CONVIDADA] as const].map(([dias, acao, alvo]) =>
      documento(TRILHA, {
        id: `acesso-${dias}`,
        em: haDias(dias),
        acao,
        alvo,
        resumo: '',
        empresaId: null,
        publico: false,
        ...ADMIN,
      }),
    ),
  ]
}

export const parte: ParteDaDemonstracao = { gerar }
