/*
 * Builds the demonstration records for the sales templates: one image, three presentations, two
 * text layers and the history of the company texts. The presentations are put together when the
 * module loads, while gerar dates the texts from the day it receives. The history comes first, and
 * its last version supplies the current company texts, so the two agree. The company deck and the
 * image record are tied by a shared id.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { fotoDeExemplo } from '@/data/demonstracao/foto'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { deckPadrao, novoSlide } from '../apresentacao/deck'
import { idDaApresentacaoDaEmpresa } from '../apresentacao/resolverApresentacao'
import type { DeckDaApresentacao } from '../apresentacao/tipos'
import { montarMoldura } from '../estudio/moldura/decoracoes'
import { inserirSlide, mudarSlide } from '../estudio/operacoes'
import { ID_DOS_TEXTOS_DA_EMPRESA, type ModeloDeTextos } from '../propostas/camadas'
import type { TextosPorBloco } from '../propostas/tipos'
import type { VersaoDosTextos } from './salvarTextos'

/**
 * Used both by the slide's image and by the record in apresentacoes_imagens; the two must stay
 * equal or the slide points at nothing.
 */
const FOTO = 'foto-da-portaria'
const { uid, nome } = QUEM_ENTRA.financeiro

/** A da empresa: uma foto da portaria e a faixa lateral em todos os slides. */
function daEmpresa(): DeckDaApresentacao {
  const comFoto = novoSlide('portaria', 'textoEImagem', 'lado', {
    titulo: { t: 'texto', v: 'A portaria de {{cliente}} por dentro' },
    imagem: { t: 'imagem', id: FOTO, ajuste: 'cobrir' },
  })!
  const deck = inserirSlide(deckPadrao('tela'), comFoto, 'abertura')
  // The frame is built for the format of the deck itself, so changing the format passed to
  // deckPadrao carries over to it.
  return { ...deck, moldura: montarMoldura('faixaDupla', { formato: deck.formato }) }
}

/**
 * Drops three slides by id from the default deck; an id that is not in the deck is simply ignored
 * by the filter.
 */
const curta = (): DeckDaApresentacao => {
  const deck = deckPadrao('a4Retrato', 'editorial')
  return { ...deck, slides: deck.slides.filter(({ id }) => !['tecnologia', 'metas', 'dimensionamento'].includes(id)) }
}

/**
 * The opening slide is hidden, not removed, so it stays in the deck and can be shown again.
 */
const licitacao = (): DeckDaApresentacao =>
  mudarSlide(deckPadrao('a4Paisagem', 'tecnico'), 'abertura', { oculto: true })

/**
 * Nothing here depends on the day, so one list serves every call; gerar copies each entry and adds
 * the author fields.
 */
const APRESENTACOES = [
  {
    id: idDaApresentacaoDaEmpresa,
    nome: 'Apresentação da empresa',
    descricao: '',
    deck: daEmpresa(),
  },
  {
    id: 'apresentacao-condominio',
    nome: 'Condomínio',
    descricao: 'Para assembleias: curta, em folhas que se imprimem.',
    deck: curta(),
  },
  {
    id: 'apresentacao-licitacao',
    nome: 'Licitação',
    descricao: 'Sem a frase do vendedor, com o dimensionamento inteiro.',
    deck: licitacao(),
  },
]

/** Cada versão com o que a anterior já tinha. */
const MUDANCAS: readonly TextosPorBloco[] = [
  { 'cond.substituicao': 'Quem não se adaptar ao posto é substituído em até 48 horas, sem custo.' },
  {
    'primeira.apresentacao':
      'Atendemos 62 postos no Rio de Janeiro, com ponto, rondas e escala abertos a quem contrata.',
  },
  {
    'escopo.naoInclui': [
      'Obras e adequações na guarita',
      'Manutenção de portões e câmeras do local',
      'Horas extras pedidas fora da escala',
      'Material de escritório da portaria',
    ],
  },
]

/**
 * Turns the changes, oldest first, into full snapshots: the first version has one key, the second
 * two and the third three. Dates step back 19 days at a time from hoje: 57 days before at 10:15,
 * then 38 at 10:25, then 19 at 10:35. The index is also the tens digit of the minutes, so the
 * pattern holds for up to five versions.
 */
function versoes(hoje: Dia): VersaoDosTextos[] {
  let textos: TextosPorBloco = {}
  return MUDANCAS.map((mudanca, i) => {
    // A new object on each round: spreading into a fresh one keeps the earlier versions as they
    // were.
    textos = { ...textos, ...mudanca }
    return {
      id: `textos-versao-${i + 1}`,
      alvo: ID_DOS_TEXTOS_DA_EMPRESA,
      textos,
      ocultos: null,
      porUid: uid,
      porNome: nome,
      porEmail: 'financeiro@exemplo.com.br',
      em: paraISO(`${somarDias(hoje, (i - MUDANCAS.length) * 19)}T10:${i + 1}5:00-03:00`),
    }
  })
}

export const parte: ParteDaDemonstracao = {
  gerar(hoje) {
    const historico = versoes(hoje)
    // The assertion holds because MUDANCAS is not empty. Taking the last version keeps the current
    // texts equal to the newest history entry.
    const { textos, ocultos, em } = historico.at(-1)!
    const guardados: ModeloDeTextos[] = [
      {
        id: ID_DOS_TEXTOS_DA_EMPRESA,
        tipo: 'empresa',
        nome: 'Textos da empresa',
        textos,
        ocultos,
        atualizadoPor: nome,
        atualizadoEm: em,
      },
      {
        id: 'textos-condominio',
        tipo: 'modelo',
        nome: 'Condomínio',
        descricao: 'Fala com o síndico: assembleia, moradores e portaria.',
        textos: {
          'protecao.texto':
            'O condomínio responde pelo que a prestadora deixa de pagar (Súmula 331 do TST). Por isso o síndico recebe todo mês, com a fatura:',
        },
        ocultos: ['armamento.armado', 'armamento.naoLetal'],
        atualizadoPor: nome,
        atualizadoEm: em,
      },
    ]
    // The image bytes become base64 so that they fit inside the data URL of the record below.
    const foto = Buffer.from(fotoDeExemplo('portaria')).toString('base64')
    return [
      documento('apresentacoes_imagens', {
        id: FOTO,
        dataUrl: `data:image/png;base64,${foto}`,
        nome: 'portaria.png',
        largura: 320,
        altura: 240,
      }),
      ...APRESENTACOES.map(modelo =>
        documento('propostas_apresentacoes', { ...modelo, atualizadoPor: nome, porUid: uid }),
      ),
      ...guardados.map(textosGuardados => documento('propostas_textos', textosGuardados)),
      ...historico.map(versao => documento('propostas_textos_historico', versao)),
    ]
  },
}
