/*
 * Builds the area's card list by handing cartoesDaArea the key 'ponto' and an array of
 * descriptors. Each descriptor joins the texts and format a person sees to a component that tela
 * receives as an import function plus an export name. The imports sit inside arrow functions, so
 * building the array does not by itself load a card's module. The cards that go through the whole
 * month live in ./mes, and the others sit beside the catalogue.
 */
import { tela } from '@/shell/inicio/salas'
import { cartoesDaArea } from '../../quadro/cartao'

/**
 * The string given to tela repeats the component's export name, as with CartaoExtrasENoturno in
 * ./mes, so renaming the component means changing both the import path and that string here. Five
 * entries carry padraoLigado: false, the three month cards among them; the other four leave the
 * field out. Keep each id distinct, since it is what tells one entry from another.
 */
export const cartoesDePonto = cartoesDaArea('ponto', [
  {
    id: 'chegada-de-hoje',
    titulo: 'Quem já chegou hoje',
    oQueResponde: 'Quem se atrasou, quanto, e quem não apareceu?',
    formato: 'lista',
    cartao: tela(() => import('./CartaoChegadaDeHoje'), 'CartaoChegadaDeHoje'),
  },
  {
    id: 'em-posto-agora',
    titulo: 'Em posto agora',
    oQueResponde: 'Quanta gente está trabalhando neste momento?',
    formato: 'numero',
    cartao: tela(() => import('./CartaoEmPostoAgora'), 'CartaoEmPostoAgora'),
  },
  {
    id: 'turnos-abertos-demais',
    titulo: 'Turnos abertos há tempo demais',
    oQueResponde: 'Quem entrou há horas demais e ainda não saiu?',
    formato: 'lista',
    cartao: tela(() => import('./CartaoTurnosAbertosDemais'), 'CartaoTurnosAbertosDemais'),
  },
  {
    id: 'fora-da-cerca',
    titulo: 'Batidas fora da cerca',
    oQueResponde: 'Quem bateu o ponto longe do posto hoje?',
    formato: 'lista',
    cartao: tela(() => import('./CartaoForaDaCerca'), 'CartaoForaDaCerca'),
  },
  {
    id: 'chegando-agora',
    titulo: 'Chegando agora',
    oQueResponde: 'Quem acabou de bater a entrada?',
    formato: 'lista',
    padraoLigado: false,
    cartao: tela(() => import('./CartaoChegandoAgora'), 'CartaoChegandoAgora'),
  },
  {
    id: 'como-bateram',
    titulo: 'Como o ponto foi batido',
    oQueResponde: 'Quantos bateram por rosto, pelo celular ou à mão?',
    formato: 'grafico',
    padraoLigado: false,
    cartao: tela(() => import('./CartaoComoBateram'), 'CartaoComoBateram'),
  },
  // Os três do mês apuram todo mundo desde o dia 1º: entram no painel de quem os escolhe.
  {
    id: 'pendencias-de-jornada',
    titulo: 'Pendências de jornada',
    oQueResponde: 'O que vai virar hora errada na folha se ninguém resolver?',
    formato: 'grafico',
    padraoLigado: false,
    cartao: tela(() => import('./mes/CartaoPendenciasDeJornada'), 'CartaoPendenciasDeJornada'),
  },
  {
    id: 'extras-e-noturno',
    titulo: 'Extras e noturno do mês',
    oQueResponde: 'Quanto o mês já deve de hora extra e adicional noturno?',
    formato: 'numero',
    padraoLigado: false,
    cartao: tela(() => import('./mes/CartaoExtrasENoturno'), 'CartaoExtrasENoturno'),
  },
  {
    id: 'faltas-sem-justificativa',
    titulo: 'Faltas sem justificativa',
    oQueResponde: 'Quem faltou neste mês e ninguém justificou?',
    formato: 'lista',
    padraoLigado: false,
    cartao: tela(() => import('./mes/CartaoFaltasSemJustificativa'), 'CartaoFaltasSemJustificativa'),
  },
])
