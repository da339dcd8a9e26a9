import { tela } from '@/shell/inicio/salas'
import { cartoesDaArea, type LinhaDoCatalogo } from '../../quadro/cartao'

// A noite é da casa de show: nada nela diz de qual das empresas é.
const linhas: readonly LinhaDoCatalogo[] = [
  {
    id: 'noite-ao-vivo',
    titulo: 'A noite de hoje, ao vivo',
    oQueResponde: 'A equipe de hoje já está nas casas?',
    formato: 'medidor',
    cartao: tela(() => import('./CartaoNoiteAoVivo'), 'CartaoNoiteAoVivo'),
  },
  {
    id: 'alertas-da-noite',
    titulo: 'Alertas da noite',
    oQueResponde: 'O que vai mal nas noites que já começaram?',
    formato: 'lista',
    cartao: tela(() => import('./CartaoAlertasDaNoite'), 'CartaoAlertasDaNoite'),
  },
  {
    id: 'proximos-dias-de-eventos',
    titulo: 'Próximos 7 dias de eventos',
    oQueResponde: 'Quantas vagas há em cada dia, e quantas ainda sem ninguém?',
    formato: 'grafico',
    cartao: tela(() => import('./CartaoProximosDiasDeEventos'), 'CartaoProximosDiasDeEventos'),
  },
  // Os dois do dinheiro leem um mês ou dois de presenças: entram no painel de quem os escolhe.
  {
    id: 'mes-de-eventos',
    titulo: 'O mês de eventos',
    oQueResponde: 'Como vai o mês, comparado com o tempo igual antes dele?',
    formato: 'faixa',
    padraoLigado: false,
    cartao: tela(() => import('./CartaoMesDeEventos'), 'CartaoMesDeEventos'),
  },
  {
    id: 'casas-por-volume',
    titulo: 'Casas de show por volume',
    oQueResponde: 'Que casas sustentam o mês?',
    formato: 'grafico',
    padraoLigado: false,
    cartao: tela(() => import('./CartaoCasasPorVolume'), 'CartaoCasasPorVolume'),
  },
]

export const cartoesDeEventos = cartoesDaArea(
  'eventos',
  linhas.map(linha => ({ ...linha, separaPorEmpresa: false })),
)
