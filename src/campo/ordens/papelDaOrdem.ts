/*
 * Turns a service order into the data of a printable sheet: highlights, text sections, lists,
 * checklist and signature, joined into one HTML string. Lists, the checklist and the guarantees
 * leave no trace when empty, while place and scope are handed over in either case. List items and
 * checklist texts are escaped before they enter the markup.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { assinaturasDoPapel, destaquesDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import type { Papel } from '@/data/papel/documentoLayout'
import { escaparHtml, textoEscapadoEmHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { type OrdemServico, SITUACOES } from './ordemDeServico'

const lista = (titulo: string, itens: readonly string[], marca: 'ul' | 'ol' = 'ul'): string =>
  itens.length
    ? secaoDoPapel(titulo, `<${marca}>${itens.map(item => `<li>${escaparHtml(item)}</li>`).join('')}</${marca}>`)
    : ''

/**
 * Before acceptance there are no details, so the block says 'Cliente' and hints at what to write
 * by hand.
 */
function assinatura({ aceite }: OrdemServico, rubricaDataUrl: string | null): string {
  // The type filter drops the null or false left by a missing rating, but lets an empty string
  // through. That is why the hint filters again: an empty document and a rating of 4 give "em … ·
  // nota 4 de 5", with no stray separator.
  const detalhes = aceite
    ? [
        aceite.documento,
        `em ${dataHoraBr(aceite.em)}`,
        aceite.nota !== null && `nota ${aceite.nota} de 5`,
        aceite.semAssinaturaPorque && `sem assinatura: ${aceite.semAssinaturaPorque}`,
      ].filter(detalhe => typeof detalhe === 'string')
    : []
  return assinaturasDoPapel([
    {
      nome: aceite?.nome || 'Cliente',
      cargo: aceite?.cargo,
      rubricaDataUrl,
      detalhes,
      dicaVazio: detalhes.filter(Boolean).join(' · ') || 'assinatura, nome e cargo',
    },
  ])
}

/** A ordem no papel: o que a equipe leva ao local, ou o que o cliente guarda depois de aceitar. */
export function papelDaOrdem(ordem: OrdemServico, marca: MarcaDoPapel, rubricaDataUrl: string | null): Papel {
  const { numero, titulo, checklist, situacao } = ordem
  // Array order is the order on paper. A team member without a name is dropped, and one without a
  // role shows the name alone. An item not yet done prints an empty box.
  const corpo = [
    destaquesDoPapel([
      { rotulo: 'Cliente', valor: ordem.clienteNome || '—', apoio: ordem.postoNome },
      { rotulo: 'Início previsto', valor: dataHoraBr(ordem.inicioPrevisto) },
      { rotulo: 'Prazo final', valor: dataHoraBr(ordem.fimPrevisto) },
    ]),
    secaoDoPapel('Local', escaparHtml(ordem.local)),
    secaoDoPapel('O que será feito', textoEscapadoEmHtml(ordem.escopo)),
    lista('Passo a passo', ordem.instrucoes, 'ol'),
    lista(
      'Equipe',
      ordem.equipe.flatMap(({ nome, funcao }) => (nome ? [nome, funcao].filter(Boolean).join(' · ') : [])),
    ),
    lista('EPI', ordem.epis),
    lista('Material', ordem.materiais),
    lista('Riscos', ordem.riscos),
    checklist.length
      ? secaoDoPapel(
          'Conferência',
          tabelaDoPapel(
            [{ cabecalho: 'Item' }, { cabecalho: 'Feito', largura: '14%', alinhamento: 'centro' }],
            checklist.map(
              ({ texto, feito }) =>
                `<tr><td>${escaparHtml(texto)}</td><td class="cen">${feito ? 'Sim' : '☐'}</td></tr>`,
            ),
          ),
        )
      : '',
    ordem.garantias ? secaoDoPapel('Garantias', textoEscapadoEmHtml(ordem.garantias)) : '',
    assinatura(ordem, rubricaDataUrl),
  ]
  // Only a concluded order gets the green seal; the other situations share the grey one.
  return {
    relatorio: 'ordem-de-servico',
    marca,
    titulo,
    identificacao: numero,
    selo: { texto: SITUACOES[situacao], cor: situacao === 'concluida' ? '#047857' : '#475569' },
    corpo: corpo.join(''),
    tituloJanela: `Ordem de serviço ${numero}`,
  }
}
