/*
 * Builds the printable term of one inspection. `papelDaVistoria` joins HTML sections in reading
 * order and leaves out those with nothing to show, taking the table of facts from `fatos` and the
 * pictures from `fotosNoPapel`. Everything it needs arrives already loaded in the request, so
 * nothing is fetched here. Free text placed directly into the markup goes through `escaparHtml`
 * first.
 */
import { diaBr } from '@/data/calendario/textos'
import { assinaturasDoPapel, destaquesDoPapel, notaDoPapel, secaoDoPapel } from '@/data/papel/blocos'
import type { Papel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import { textoDoTanque } from '../regras/nivelDoTanque'
import { fraseDaEntrega, fraseDosItens, rotuloDaFinalidade, rotuloDoTipoDeVistoria } from '../regras/vistoria'
import type { Vistoria } from '../tipos'
import { estadoNoPapel, partesComAvaria } from '../usos/blocosDaVistoria'
import { blocoDoUsoNoPapel } from '../usos/blocosDoUso'
import { type AssinaturasPorVistoria, assinantesDaVistoria } from '../usos/papelDoUso'
import type { ResumoDoUso } from '../usos/resumo'
import { codigoCurto, confirmacaoEmTexto, kmEmTexto, textoDaPosicao } from '../usos/textos'
import { fotosDaParte, fotosDaVistoria } from './fotosDaVistoria'

export const nomeDoPdfDaVistoria = ({ tipo, placa, em }: Vistoria): string => {
  // The kinds are mapped by hand so the file name has no accents or capitals: 'Devolução' becomes
  // 'devolucao'.
  const qual = { Retirada: 'retirada', Devolução: 'devolucao', Mensal: 'mensal' }[tipo]
  // Slashes would read as folders in a file name, so 09/06/2026 turns into 09-06-2026. Without a
  // plate the name falls back to 'veiculo'.
  return `vistoria-${qual}-${placa || 'veiculo'}-${diaBr(em).replaceAll('/', '-')}.pdf`
}

interface Pedido {
  vistoria: Vistoria
  marca: MarcaDoPapel
  /** Por caminho; a que ainda não chegou ao sistema falta. */
  fotos: ReadonlyMap<string, string>
  qr: string
  /**
   * Null leaves the section about the use out of the paper.
   */
  uso: ResumoDoUso | null
  assinaturas: AssinaturasPorVistoria
  emitidoEm: string
}

/**
 * Gathers the panel photo first and then those of the damaged parts, each captioned with its
 * origin. Returns an empty string when no picture can be shown, so no empty heading is printed.
 */
function fotosNoPapel(vistoria: Vistoria, fotos: Pedido['fotos']): string {
  const painel = vistoria.fotoPainel ? [{ caminho: vistoria.fotoPainel, legenda: 'Painel' }] : []
  const dasPartes = partesComAvaria(vistoria, null).flatMap(({ nome, registro }) =>
    fotosDaParte(vistoria, registro).map(caminho => ({ caminho, legenda: nome })),
  )
  // Parts were already filtered by `fotosDaParte`, but the panel path was taken as recorded; this
  // set applies the same ownership rule to it.
  const doRegistro = new Set(fotosDaVistoria(vistoria))
  const imagens = [...painel, ...dasPartes].flatMap(({ caminho, legenda }) => {
    // Two reasons to skip a photo meet here: a path that is not of this inspection gives false,
    // and one whose image has not arrived gives undefined. Either way the `flatMap` adds nothing.
    const imagem = doRegistro.has(caminho) && fotos.get(caminho)
    return imagem
      ? `<figure style="margin:0;break-inside:avoid"><img src="${escaparHtml(imagem)}" alt="" style="width:100%;border-radius:1mm"/><figcaption style="font-size:.85em">${escaparHtml(legenda)}</figcaption></figure>`
      : []
  })
  return imagens.length
    ? secaoDoPapel(
        'Fotos',
        `<div style="display:grid;grid-template-columns:repeat(3,1fr);gap:3mm">${imagens.join('')}</div>`,
      )
    : ''
}

/**
 * Label and text pairs for the review table. Each entry may come out empty, null or false, and the
 * last step drops those, so the table has no blank rows.
 */
function fatos(vistoria: Vistoria): [string, string][] {
  const { tipo, finalidade, itensDoVeiculo, itensPrevistos, limpezaInterna, limpezaExterna, observacoes, geo } =
    vistoria
  const { texto, detalhe } = confirmacaoEmTexto(vistoria)
  const todos: [string, string | null | false][] = [
    ['Para quê', tipo === 'Retirada' && rotuloDaFinalidade(finalidade)],
    ['Entrega', fraseDaEntrega(vistoria)],
    ['Itens', fraseDosItens(itensDoVeiculo, itensPrevistos)],
    [
      'Limpeza',
      [limpezaInterna && `dentro ${limpezaInterna}`, limpezaExterna && `fora ${limpezaExterna}`]
        .filter(Boolean)
        .join(', '),
    ],
    ['Observações', observacoes],
    ['Posição', textoDaPosicao(geo)],
    ['Confirmação', texto + detalhe],
  ]
  // The type guard tells the compiler what the filter ensures: the second element is now a
  // non-empty string.
  return todos.filter((fato): fato is [string, string] => Boolean(fato[1]))
}

/**
 * The order of `corpo` is the order on paper. Optional blocks yield an empty string, because the
 * array is joined as it stands and a null would become a stray gap in meaning for the next editor.
 */
export function papelDaVistoria({ vistoria, marca, fotos, qr, uso, assinaturas, emitidoEm }: Pedido): Papel {
  const { id, tipo, placa, modelo, km, combustivelPct, motoristaNome, em, perguntas, respostas, comparadaCom } =
    vistoria
  return {
    relatorio: 'frota-vistoria',
    titulo: `Termo de vistoria · ${rotuloDoTipoDeVistoria[tipo]}`,
    identificacao: `${placa || 'Veículo'} · ${codigoCurto(id)}`,
    tituloJanela: nomeDoPdfDaVistoria(vistoria).replace(/\.pdf$/, ''),
    densidade: 'compacta',
    marca,
    emitidoEm,
    corpo: [
      destaquesDoPapel([
        { rotulo: 'Veículo', valor: placa || '—', apoio: modelo },
        { rotulo: 'Quem registrou', valor: motoristaNome || '—', apoio: diaBr(em) },
        { rotulo: 'Quilometragem', valor: kmEmTexto(km) || '—' },
        { rotulo: 'Combustível', valor: textoDoTanque(combustivelPct) || '—' },
      ]),
      vistoria.paraConferir.length
        ? notaDoPapel(`<b>Para conferir</b><br/>${vistoria.paraConferir.map(escaparHtml).join('<br/>')}`, 'atencao')
        : '',
      uso ? secaoDoPapel('O uso desta vistoria', blocoDoUsoNoPapel(uso)) : '',
      secaoDoPapel('Estado do veículo', estadoNoPapel(vistoria, comparadaCom)),
      secaoDoPapel(
        'Conferência',
        tabelaDeRegistros(
          [
            { cabecalho: '', largura: '20%', celula: ([rotulo]) => `<b>${rotulo}</b>` },
            { cabecalho: '', celula: ([, texto]) => escaparHtml(texto) },
          ],
          fatos(vistoria),
          '',
        ),
      ),
      perguntas.length
        ? secaoDoPapel(
            'Perguntas',
            tabelaDeRegistros(
              [
                { cabecalho: 'Pergunta', celula: ({ texto }) => escaparHtml(texto) },
                {
                  cabecalho: 'Resposta',
                  // `id` is renamed because the outer `id` is the inspection's. Answers are looked
                  // up by question, so an unanswered one prints a dash instead of passing for 'Em
                  // ordem'.
                  celula: ({ id: pergunta }) => {
                    const resposta = respostas[pergunta]
                    if (!resposta) return '—'
                    return resposta.situacao === 'ok' ? 'Em ordem' : `Com problema: ${escaparHtml(resposta.observacao)}`
                  },
                },
              ],
              perguntas,
              '',
            ),
          )
        : '',
      fotosNoPapel(vistoria, fotos),
      `<div style="display:flex;align-items:center;gap:3mm;break-inside:avoid"><img src="${escaparHtml(qr)}" alt="QR do carro" width="90" height="90"/><span style="font-size:.85em">Abre a vistoria deste carro no sistema.</span></div>`,
      assinaturasDoPapel(assinantesDaVistoria(vistoria, assinaturas)),
    ].join(''),
  }
}
