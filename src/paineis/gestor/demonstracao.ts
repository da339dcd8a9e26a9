import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { pluralizar } from '@/data/texto/basico'
import {
  DOCUMENTO_DO_GESTOR,
  DOCUMENTO_PRIVADO_DO_GESTOR,
  normalizarConfigDoSetor,
  normalizarConfigPrivada,
} from './ajustes/configDoGestor'
import type { GravidadeDaCobranca } from './cobranca'
import { reguasPorId } from './reguas'
import type { SetorDoGestor } from './setores'
import type { CobrancaDoGestor, LinhaDoRelatorioDoGestor, RelatorioDoGestor } from './tipos'

interface Exemplo extends Partial<CobrancaDoGestor> {
  regua: string
  para: { uid: string }
  gravidade: GravidadeDaCobranca
  haDias: number
  textos: readonly string[]
}

const { admin, rh, financeiro, operacoes } = QUEM_ENTRA

/** Uma em cada estado, e ao menos uma para cada pessoa da equipe que entra. */
const COBRANCAS: readonly Exemplo[] = [
  {
    regua: 'financeiro.sem-categoria',
    para: financeiro,
    gravidade: 'alto',
    haDias: 6,
    textos: [
      'Material de limpeza (R$ 890,00)',
      'Conserto do portão (R$ 640,00)',
      'Licença do programa de escalas (R$ 480,00)',
      'Frete (R$ 300,00)',
    ],
    valorCentavos: 231_000,
  },
  {
    regua: 'financeiro.extrato',
    para: financeiro,
    gravidade: 'medio',
    haDias: 4,
    textos: ['Extrato do banco com 7 linhas pendentes há 4 dias. Termine a conciliação.'],
    retorno: 'ja-resolvi',
  },
  {
    regua: 'financeiro.sem-anexo',
    para: financeiro,
    gravidade: 'leve',
    haDias: 15,
    textos: ['Combustível (R$ 2.870,00)', 'Uniformes (R$ 3.000,00)'],
    valorCentavos: 587_000,
    situacao: 'dispensada',
  },
  {
    regua: 'financeiro.faturas-previstas',
    para: financeiro,
    gravidade: 'alto',
    haDias: 9,
    textos: ['Posto extra da portaria (R$ 18.400,00)'],
    situacao: 'resolvida',
    motivoEncerramento: 'regua-nao-acha-mais',
  },
  {
    regua: 'dp.ferias-pagamento',
    para: rh,
    gravidade: 'medio',
    haDias: 0,
    textos: ['As férias que começam na semana que vem ainda não foram pagas.'],
  },
  {
    regua: 'operacoes.chamados',
    para: operacoes,
    gravidade: 'alto',
    haDias: 3,
    textos: ['Portão da garagem não fecha', 'Trocar a lâmpada da guarita', 'Crachá de visitante acabou'],
  },
  {
    regua: 'comercial.leads-parados',
    para: admin,
    gravidade: 'medio',
    haDias: 2,
    textos: ['Condomínio Vista do Porto: há 16 dias parado em "Contato" sem próxima ação marcada'],
    situacao: 'encerrada',
    motivoEncerramento: 'outro-responsavel',
  },
]

function cobrancaDe({ regua: reguaId, para, haDias, textos, ...resto }: Exemplo, i: number, hoje: Dia) {
  const { setor, rotulo, destino } = reguasPorId.get(reguaId)!
  const desde = somarDias(hoje, -haDias)
  const resumo = textos.length > 1 ? `${textos.length} a resolver. ${textos[0]}` : textos[0]
  return documento<CobrancaDoGestor>('gestor_cobrancas', {
    id: `cobranca-${i + 1}`,
    setor,
    reguaId,
    rotulo,
    frase: `${haDias ? `Pendente desde ${diaBr(desde)}: ` : ''}${rotulo}: ${resumo}`,
    itens: textos.map(texto => ({ texto })),
    maisItens: 0,
    situacao: 'aberta',
    diasEmAberto: haDias,
    desde,
    atualizadaEm: `${hoje}T10:00:00.000Z`,
    destino,
    destinatarioUid: para.uid,
    ...resto,
  })
}

/** Sem uma IA ligada, como vem em toda instalação nova. */
function relatorioDe(setor: SetorDoGestor, dia: Dia) {
  const doSetor = COBRANCAS.filter(
    ({ regua, situacao = 'aberta' }) =>
      reguasPorId.get(regua)!.setor === setor && ['aberta', 'dispensada'].includes(situacao),
  )
  const linhas = doSetor.map(
    ({ regua, gravidade, haDias, textos, para, valorCentavos = null, situacao }): LinhaDoRelatorioDoGestor => ({
      id: regua,
      gravidade,
      rotulo: reguasPorId.get(regua)!.rotulo,
      quantos: textos.length,
      diasEmAberto: haDias,
      valorCentavos,
      itens: [...textos],
      semDestinatario: false,
      responsaveis: Object.values(QUEM_ENTRA).flatMap(({ uid, nome }) => (uid === para.uid ? nome : [])),
      dispensadas: situacao === 'dispensada' ? 1 : 0,
      destino: reguasPorId.get(regua)!.destino,
    }),
  )
  const urgentes = linhas.filter(({ gravidade }) => gravidade === 'alto').map(({ rotulo }) => rotulo)
  return documento<RelatorioDoGestor>('gestor_relatorios', {
    id: `relatorio-${setor}`,
    setor,
    dia,
    em: `${dia}T10:00:00.000Z`,
    comIa: false,
    semIaPorque: 'nao-configurado',
    resumo: `${pluralizar(linhas.length, 'assunto pendente', 'assuntos pendentes')}. Urgente: ${urgentes.join(' e ')}.`,
    linhas,
    descartes: [],
    falhas: [],
    leitores: setor === 'financeiro' ? [financeiro.uid] : [],
    consumo: null,
  })
}

export const parte: ParteDaDemonstracao = {
  gerar: hoje => [
    ...COBRANCAS.map((exemplo, i) => cobrancaDe(exemplo, i, hoje)),
    relatorioDe('financeiro', hoje),
    relatorioDe('operacoes', hoje),
    documento('config', {
      id: DOCUMENTO_DO_GESTOR,
      // Desligados: quem visita a demonstração escolhe quando o Gestor roda, e os exemplos ficam como estão.
      financeiro: normalizarConfigDoSetor(null, 'financeiro'),
    }),
    documento('config', {
      id: DOCUMENTO_PRIVADO_DO_GESTOR,
      ...normalizarConfigPrivada({
        leitores: { financeiro: [financeiro.uid] },
        orientacoes: {
          financeiro: 'A cobrança de cliente é até o dia 10. Antes de cobrar, confira se a nota foi aceita.',
        },
      }),
    }),
  ],
}
