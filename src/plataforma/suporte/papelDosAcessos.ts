import { densidadePelasLinhas, destaquesDoPapel, notaDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml as e } from '@/data/papel/html'
import { corPadraoDaMarca } from '@/data/papel/layouts'
import { formatarCnpj } from '@/data/texto/documento'
import type { Mudanca } from '@/data/trilha/mudanca'
import type { Operadora } from '../operadora'
import {
  MOTIVO_NAO_INFORMADO,
  numeroDaVisita,
  ondeFoi,
  type RegistroLidoDoSuporte,
  resumirVisitas,
  rotuloDaGravacao,
  SITUACOES_DA_VISITA,
  textoDaDuracao,
  type VisitaDoSuporte,
} from './visitas'

interface Pedido {
  operadora: Operadora
  visitas: readonly VisitaDoSuporte[]
  /** O recorte, uma linha para cada filtro. */
  filtros: readonly string[]
  nomeDoCliente: (orgId: string) => string
  dataHora: (instante: string) => string
  identificacao: string
  periodoEmTexto: string
  emitidoEm: string
  emitidoPor: string
}

const MUDANCAS_NO_PAPEL = 12

const fraco = (html: string) => `<span class="fraco">${html}</span>`
const linha = (...celulas: string[]) => `<tr>${celulas.join('')}</tr>`
const celula = (html: string, atributos = '') => `<td${atributos}>${html}</td>`
const motivoDaVisita = ({ motivo, detalhe }: VisitaDoSuporte) =>
  `Motivo: ${motivo ?? MOTIVO_NAO_INFORMADO}${detalhe ? ` (${detalhe})` : ''}`

const NOTA_TECNICA =
  'Cada entrada, cada saída e cada gravação da equipe dentro de um cliente entra no histórico de auditoria do próprio cliente, com a marca de acesso de suporte, a hora do servidor e a conta de quem agiu. O que entra ali não se altera nem se apaga. Uma visita junta a entrada e a saída da mesma pessoa no mesmo cliente; quando a janela é fechada sem "Voltar ao console", a saída não fica registrada e a duração não entra na soma. O administrador do cliente vê os mesmos registros em "Auditoria".'

const resumoEmCaixas = (visitas: readonly VisitaDoSuporte[]): string => {
  const r = resumirVisitas(visitas)
  return destaquesDoPapel([
    { rotulo: 'Visitas', valor: String(r.visitas), apoio: r.clientes > 1 ? `em ${r.clientes} clientes` : null },
    {
      rotulo: 'Tempo total',
      valor: textoDaDuracao(r.minutosTotais),
      apoio: r.semSaida ? `${r.semSaida} visita(s) sem saída não entram na soma` : null,
    },
    { rotulo: 'Pessoas da equipe', valor: String(r.pessoas) },
    {
      rotulo: 'Visitas com gravação',
      valor: String(r.comAlteracao),
      apoio: `${r.alteracoes} ${r.alteracoes === 1 ? 'registro gravado' : 'registros gravados'}`,
    },
  ])
}

const COLUNAS_DAS_VISITAS = [
  { cabecalho: 'Nº', largura: '5%', alinhamento: 'direita' },
  { cabecalho: 'Cliente', largura: '16%' },
  { cabecalho: 'Entrada', largura: '15%' },
  { cabecalho: 'Saída', largura: '15%' },
  { cabecalho: 'Duração', largura: '9%' },
  { cabecalho: 'Quem', largura: '17%' },
  { cabecalho: 'Motivo' },
  { cabecalho: 'Gravações', largura: '8%', alinhamento: 'direita' },
] as const

const tabelaDasVisitas = ({ visitas, nomeDoCliente, dataHora }: Pedido): string =>
  tabelaDoPapel(
    COLUNAS_DAS_VISITAS,
    visitas.map((v, posicao) =>
      linha(
        celula(String(numeroDaVisita(visitas.length, posicao)), ' class="dir"'),
        celula(e(nomeDoCliente(v.orgId))),
        celula(v.entrada ? e(dataHora(v.entrada)) : fraco('antes do período')),
        celula(v.saida ? e(dataHora(v.saida)) : fraco(SITUACOES_DA_VISITA['sem-saida'])),
        celula(textoDaDuracao(v.minutos) || '—'),
        celula(e(v.quemNome) + (v.quemEmail && `<br/>${fraco(e(v.quemEmail))}`)),
        celula(e(v.motivo ?? MOTIVO_NAO_INFORMADO) + (v.detalhe ? `<br/>${fraco(e(v.detalhe))}` : '')),
        celula(String(v.alteracoes.length), ' class="dir"'),
      ),
    ),
  )

const COLUNAS_DO_DETALHE = [
  { cabecalho: 'Data e hora', largura: '20%' },
  { cabecalho: 'Evento', largura: '14%' },
  { cabecalho: 'Onde', largura: '22%' },
  { cabecalho: 'O quê' },
]

const riscado = (antes: string) => (antes && antes !== '—' ? `<s>${e(antes)}</s>` : '—')

function mudancasNoPapel(mudancas: readonly Mudanca[]): string {
  const linhas = mudancas
    .slice(0, MUDANCAS_NO_PAPEL)
    .map(({ campo, antes, depois }) => `${e(campo)}: ${riscado(antes)} → ${e(depois) || '—'}`)
  const outras = mudancas.length - linhas.length
  if (outras > 0) linhas.push(`e mais ${outras} campo(s)`)
  return linhas.map(texto => `<br/>${fraco(texto)}`).join('')
}

function detalheDaVisita(visita: VisitaDoSuporte, dataHora: Pedido['dataHora']): string {
  const { entrada, saida, minutos, alteracoes } = visita
  const daGravacao = (r: RegistroLidoDoSuporte) =>
    linha(
      celula(e(dataHora(r.quando || r.criadoEm || ''))),
      celula(e(rotuloDaGravacao(r.acao))),
      celula(e(ondeFoi(r)) || '—'),
      celula(e(r.resumo) + mudancasNoPapel(r.mudancas)),
    )
  const doFim = (quando: string, evento: string, oQue: string) =>
    linha(celula(quando), celula(`<b>${evento}</b>`), celula(oQue, ' colspan="2"'))
  const linhas = alteracoes.map(daGravacao)
  if (entrada) linhas.unshift(doFim(e(dataHora(entrada)), 'Entrada', e(motivoDaVisita(visita))))
  if (saida)
    linhas.push(doFim(e(dataHora(saida)), 'Saída', minutos === null ? '' : `Duração: ${textoDaDuracao(minutos)}`))
  else if (entrada)
    linhas.push(
      doFim(
        '—',
        'Saída não registrada',
        fraco('a janela foi fechada sem "Voltar ao console", ou a visita ainda estava aberta na emissão'),
      ),
    )
  return (
    tabelaDoPapel(COLUNAS_DO_DETALHE, linhas) +
    (alteracoes.length ? '' : `<p>${fraco('Nenhuma gravação: a visita foi só de consulta.')}</p>`)
  )
}

/** O relatório que a operadora entrega ao cliente que pergunta quem esteve no sistema dele. */
export function papelDosAcessosDoSuporte(pedido: Pedido): string {
  const { operadora, visitas, filtros, nomeDoCliente, dataHora, identificacao, periodoEmTexto } = pedido
  const gravacoes = resumirVisitas(visitas).alteracoes
  const partes = visitas.length
    ? [
        secaoDoPapel('Visitas', tabelaDasVisitas(pedido)),
        ...visitas.map((visita, posicao) =>
          secaoDoPapel(
            `Visita ${numeroDaVisita(visitas.length, posicao)} — ${nomeDoCliente(visita.orgId)} · ${visita.quemNome}`,
            detalheDaVisita(visita, dataHora),
          ),
        ),
      ]
    : [notaDoPapel('Nenhum acesso da equipe da Tarvo Control neste recorte.', 'ok')]
  return montarPapel({
    relatorio: 'acessos-suporte',
    layout: null,
    marca: {
      empresa: operadora.nome,
      sublinha: operadora.cnpj ? `CNPJ ${formatarCnpj(operadora.cnpj)}` : null,
      cor: corPadraoDaMarca,
      logoDataUrl: null,
    },
    titulo: 'Relatório de acessos do suporte técnico',
    identificacao,
    selo: { texto: periodoEmTexto },
    densidade: densidadePelasLinhas(visitas.length + gravacoes),
    estiloExtra: '.fraco{color:#64748b;overflow-wrap:anywhere}',
    tituloJanela: `Acessos do suporte — ${identificacao}`,
    rodape: `Emitido em ${e(dataHora(pedido.emitidoEm))} por ${e(pedido.emitidoPor)}, no console da plataforma Tarvo Control. Fonte: o histórico de auditoria de cada ambiente (registros com a marca de acesso de suporte).`,
    corpo: [
      resumoEmCaixas(visitas),
      secaoDoPapel('Recorte', `<p>${e(filtros.join(' · ') || 'Sem filtro')}</p>`),
      ...partes,
      secaoDoPapel('Como este registro é feito (nota técnica)', `<p>${e(NOTA_TECNICA)}</p>`),
    ].join(''),
  })
}
