/*
 * Builds the printable HTML of one night of patrols: highlights, a table of laps, a block for each
 * alteration and the signature. The lap numbers are worked out once and then decide which laps
 * enter the table, their order, the titles of the blocks and which alterations count as loose.
 * Alterations are sorted by time and grouped by lap for the counts in the table. The sections are
 * then joined into a body and wrapped in the paper's layout.
 */
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import {
  assinaturasDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarCorpoDoPapel } from '@/data/papel/corpo'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml, textoEscapadoEmHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { textoDoPapel } from '@/data/papel/textosDosPapeis'
import type { RondaSemTrilha } from '../acompanhar/rondaSemTrilha'
import type { AlteracaoDaRonda } from '../tipos'
import { numerarVoltas } from './rondaAlteracao'

const TIPO = 'relatorio-ronda-alteracoes'

export interface NoiteComAlteracoes {
  execucoes: readonly RondaSemTrilha[]
  alteracoes: readonly AlteracaoDaRonda[]
  rondaNome: string
  postoNome: string
  clienteNome: string
  data: string
  marca: MarcaDoPapel
}

/**
 * The fixed widths add up to 67%, which leaves the remaining 33% to the guard's name.
 */
const COLUNAS = [
  { cabecalho: 'Volta', largura: '12%' },
  { cabecalho: 'Início', alinhamento: 'centro', largura: '11%' },
  { cabecalho: 'Fim', alinhamento: 'centro', largura: '11%' },
  { cabecalho: 'Pontos', alinhamento: 'centro', largura: '13%' },
  { cabecalho: 'Vigilante' },
  { cabecalho: 'Situação', largura: '20%' },
] as const

/**
 * `pre-line` keeps the line breaks typed in a description, and `break-inside:avoid` asks the
 * printer not to split an alteration or a photo between pages.
 */
const ESTILO = `
.alteracao{break-inside:avoid}.alteracao .nota{white-space:pre-line}
.fotos-da-alteracao{display:grid;grid-template-columns:repeat(3,1fr);gap:2mm;margin-top:2mm}
.fotos-da-alteracao img{width:100%;height:150px;object-fit:cover;break-inside:avoid}`

const quantas = (n: number): string => `${n} ${n === 1 ? 'alteração' : 'alterações'}`
const hora = (instante: unknown): string => horaDoInstante(instante) || '—'

type Texto = (chave: string) => string

/**
 * One table row. `alteracoes` is the number found on this lap; at zero the cell shows the
 * configured text instead of a count.
 */
function linhaDaVolta(execucao: RondaSemTrilha, numero: number, alteracoes: number, texto: Texto): string {
  const { iniciadaEm, finalizadaEm, passagens, totalCheckpoints, funcionarioNome } = execucao
  // The passes are capped at the total, so 7 passes over 5 points print as "5 de 5", and a missing
  // list counts as 0. A lap with no checkpoints is shown as a base point.
  const pontos =
    totalCheckpoints > 0 ? `${Math.min(passagens?.length ?? 0, totalCheckpoints)} de ${totalCheckpoints}` : 'ponto base'
  const situacao = alteracoes ? `<b>${quantas(alteracoes)}</b>` : escaparHtml(texto('semAlteracaoNaVolta'))
  return `<tr><td>${numero}ª volta</td><td class="cen">${hora(iniciadaEm)}</td><td class="cen">${hora(finalizadaEm)}</td><td class="cen">${pontos}</td><td>${escaparHtml(funcionarioNome)}</td><td>${situacao}</td></tr>`
}

/**
 * `numero` is undefined when the alteration's lap has no number on this paper; the title then says
 * just "Volta", with no ordinal.
 */
function blocoDaAlteracao(alteracao: AlteracaoDaRonda, numero: number | undefined): string {
  const { em, categoria, pontoNome, pontoDistanciaM, lat, lng, guardaNome, descricao, fotos } = alteracao
  // Compared with null so that a distance of 0 still prints as "(a 0 m)".
  const distancia = pontoDistanciaM === null ? '' : ` (a ${pontoDistanciaM} m)`
  // The coordinates entry becomes false when either one is null, and the filter below removes it
  // before joining. A coordinate of 0 is kept.
  const linha = [
    pontoNome ? `perto de <b>${escaparHtml(pontoNome)}</b>${distancia}` : 'sem GPS no momento',
    lat !== null && lng !== null && `GPS ${lat.toFixed(5)}, ${lng.toFixed(5)}`,
    `registrado por <b>${escaparHtml(guardaNome)}</b>`,
  ]
  const imagens = fotos.map((foto, i) => `<img src="${escaparHtml(foto)}" alt="Foto ${i + 1}"/>`)
  const titulo = `${numero ? `${numero}ª volta` : 'Volta'} · ${hora(em)} — ${categoria}`
  return `<div class="alteracao">${secaoDoPapel(
    titulo,
    `<p>${linha.filter(Boolean).join(' · ')}</p>${notaDoPapel(escaparHtml(descricao), 'atencao')}${imagens.length ? `<div class="fotos-da-alteracao">${imagens.join('')}</div>` : ''}`,
  )}</div>`
}

/**
 * Puts the first sentence of the note in bold and leaves the rest plain.
 */
function notaDaNoiteLimpa(nota: string): string {
  const fim = nota.indexOf('. ')
  // The cut falls just after the full stop: in "Nada. Tudo bem", `fim` is 4 and `corte` is 5, so
  // "Nada." goes bold. Without a full stop followed by a space, the whole note does.
  const corte = fim < 0 ? nota.length : fim + 1
  return notaDoPapel(`<b>${escaparHtml(nota.slice(0, corte))}</b>${escaparHtml(nota.slice(corte))}`, 'ok')
}

/** O que se achou numa noite de ronda, para o cliente ou a supervisão assinar. */
export function relatorioDeAlteracoes(noite: NoiteComAlteracoes): string {
  const { execucoes, rondaNome, postoNome, clienteNome, marca } = noite
  const data = diaBr(noite.data)
  // Laps whose start cannot be read are missing from this map, and so from the table and the lap
  // total.
  const numeros = numerarVoltas(execucoes)
  // The filter must come before the sort: it is what makes the `!` on each lookup hold, here and
  // in the table rows.
  const voltas = execucoes
    .filter(({ id }) => numeros.has(id))
    .toSorted((a, b) => numeros.get(a.id)! - numeros.get(b.id)!)
  // Compared as text, which follows time as long as the instants share one ISO format and zone.
  // `toSorted` leaves the caller's list as it was.
  const alteracoes = noite.alteracoes.toSorted((a, b) => (a.em < b.em ? -1 : Number(a.em > b.em)))
  const porVolta = agruparPor(alteracoes, ({ execucaoId }) => execucaoId)
  const daVolta = (id: string) => porVolta.get(id)?.length ?? 0
  const limpas = voltas.filter(({ id }) => !daVolta(id)).length
  // Includes alterations whose lap is in the list but has no readable start. Loose ones are still
  // detailed in their own blocks; the closing note just says how many there are.
  const soltas = alteracoes.filter(({ execucaoId }) => !numeros.has(execucaoId)).length

  const vars = { ronda: rondaNome, data, cliente: clienteNome, empresa: marca.empresa }
  const texto: Texto = chave => textoDoPapel(TIPO, chave, vars)
  const assinante = {
    rotuloVazio: marca.empresa ? texto('assinatura') : 'Supervisão',
    dicaVazio: 'assinatura e carimbo',
  }
  const secoes = {
    destaques: destaquesDoPapel([
      { rotulo: 'Ronda', valor: rondaNome, apoio: [postoNome, clienteNome].filter(Boolean).join(' · ') },
      { rotulo: 'Data', valor: data, apoio: 'a noite em que as voltas começaram' },
      { rotulo: 'Voltas', valor: String(voltas.length), apoio: voltas.length ? `${limpas} sem alteração` : null },
      {
        rotulo: 'Alterações',
        valor: String(alteracoes.length),
        apoio: alteracoes.length ? 'detalhadas abaixo, com fotos' : 'nenhuma registrada',
      },
    ]),
    voltas: secaoDoPapel(
      texto('secaoVoltas'),
      voltas.length
        ? tabelaDoPapel(
            COLUNAS,
            voltas.map(volta => linhaDaVolta(volta, numeros.get(volta.id)!, daVolta(volta.id), texto)),
          )
        : notaDoPapel('Nenhuma volta registrada nesta data.'),
    ),
    alteracoes:
      (alteracoes.length
        ? alteracoes.map(alteracao => blocoDaAlteracao(alteracao, numeros.get(alteracao.execucaoId))).join('')
        : notaDaNoiteLimpa(texto('nenhumaAlteracao'))) +
      (soltas
        ? notaDoPapel(
            `${quantas(soltas)} sem a volta correspondente nesta data (registro feito fora de uma volta aberta).`,
          )
        : ''),
    assinaturas: assinaturasDoPapel([assinante]),
  }
  // For the density each alteration weighs as much as four laps: 6 laps and 2 alterations count as
  // 14 lines. This uses the full list of laps, including those left out of the table.
  return montarPapel({
    relatorio: TIPO,
    marca,
    titulo: texto('titulo'),
    identificacao: `${rondaNome} · ${data}`,
    corpo: montarCorpoDoPapel(TIPO, secoes, vars, outro => assinaturasDoPapel([outro])),
    densidade: densidadePelasLinhas(execucoes.length + 4 * alteracoes.length),
    rodape: textoEscapadoEmHtml(texto('rodape')),
    tituloJanela: `Ronda — ${rondaNome} ${data}`,
    estiloExtra: ESTILO,
  })
}
