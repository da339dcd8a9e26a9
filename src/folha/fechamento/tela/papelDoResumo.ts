/*
 * Builds the printable summary of a month's payroll closing from the object that
 * useFechamentoDoMes returns. papelDoResumo derives the company identification, then joins four
 * sections: steps, payroll totals, guides and deadlines. The small formatters above it each return
 * one sentence or table, and montarPapel wraps the joined HTML. Nothing is read or calculated
 * again here, so the paper repeats the figures and step states already held in the object it is
 * given.
 */
import { textosDoAmbiente } from '@/cadastro/esocial/ambiente'
import { ehEnsaio, type TotaisDoMes, type ValoresDasGuias } from '@/cadastro/esocial/competencia'
import { dataHoraBr } from '@/data/calendario/textos'
import { dinheiroDoPapel as dinheiro, secaoDoPapel } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import { comApoio, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import { formatarCnpj } from '@/data/texto/documento'
import { rotuloDaCompetencia } from '@/ponto/folhaManual/periodo'
import { ESTADOS_DO_PASSO, type PassoDoMes } from './passosDoMes'
import type { FechamentoDoMes } from './useFechamentoDoMes'

const paragrafo = (texto: string) => `<p>${escaparHtml(texto)}</p>`

/**
 * An author gets a support line under the summary; a step without quem shows the summary alone.
 * The last argument is an empty string because the steps have no extra text to pass.
 */
const tabelaDosPassos = (passos: readonly PassoDoMes[]) =>
  tabelaDeRegistros<PassoDoMes>(
    [
      {
        cabecalho: 'Passo',
        celula: ({ numero, titulo, estado }) =>
          `${numero}. <b>${escaparHtml(titulo)}</b> — ${ESTADOS_DO_PASSO[estado].rotulo}`,
      },
      {
        cabecalho: 'Resumo',
        celula: ({ resumo, quem, em }) => comApoio(resumo, quem && `por ${quem} em ${dataHoraBr(em)}`),
      },
    ],
    passos,
    '',
  )

const textoDosTotais = ({ inssSegurados, inssPatronal, patronalEstimado, fgts, trabalhadores }: TotaisDoMes) =>
  `INSS dos empregados ${dinheiro(inssSegurados)} · INSS da empresa ${dinheiro(inssPatronal)}${patronalEstimado ? ' (estimado)' : ''} · FGTS ${dinheiro(fgts)} · ${trabalhadores} pessoa(s)`

function textoDasGuias({ dctfweb, fgtsCentavos }: ValoresDasGuias): string {
  // Null means the IRRF amount did not come back, which is different from zero: zero is printed as
  // money.
  const irrf = dctfweb.irrfCentavos === null ? 'não voltou' : dinheiro(dctfweb.irrfCentavos)
  return `DCTFWeb ${dinheiro(dctfweb.totalCentavos)} (previdência ${dinheiro(dctfweb.previdenciaCentavos)} − deduções ${dinheiro(dctfweb.deducoesCentavos)} + IRRF ${irrf}) · FGTS ${dinheiro(fgtsCentavos)}`
}

export function origemDasGuias({ origem }: ValoresDasGuias, { ambiente }: Pick<FechamentoDoMes, 'ambiente'>): string {
  // Origin is tested before the environment, so an estimate is never labelled as a trial
  // calculation, even when the company is in a trial environment.
  if (origem !== 'governo') return 'estimativa pela folha'
  return ehEnsaio(ambiente) ? 'calculadas num ensaio, não se pagam' : 'calculadas pelo governo'
}

export function papelDoResumo(mes: FechamentoDoMes): string {
  const { competencia, empresa, ambiente, passos, prazos } = mes
  // mes.guias may be missing. Both names are then undefined, and the sections fall back to a dash
  // and to "Sem folha fechada."
  const { guias, totais } = mes.guias ?? {}
  const rotulo = rotuloDaCompetencia(competencia)
  const nome = empresa?.nome ?? ''
  const cnpj = empresa?.cnpj && `CNPJ ${formatarCnpj(empresa.cnpj)}`
  // Only the switched-off environment ends up printed as "nenhum". With a null environment the
  // whole phrase is dropped below, so a reader without eSocial access is not told that it is off.
  const noEsocial = ambiente && ambiente !== 'desligado' ? textosDoAmbiente[ambiente].texto : 'nenhum'
  const itens = prazos.map(prazo => `<li>${escaparHtml(`${prazo.rotulo}: ${prazo.texto} (${prazo.fonte})`)}</li>`)
  // Absent parts are removed before joining, which avoids stray separators: a company with a name
  // but no CNPJ prints just the name and the environment.
  const identificacao = [nome, cnpj, ambiente && `ambiente do eSocial: ${noEsocial}`].filter(Boolean).join(' · ')
  return montarPapel({
    relatorio: 'fechamento-folha',
    titulo: 'Fechamento da folha',
    identificacao: rotulo,
    marca: { empresa: nome, cor: '#1e293b', logoDataUrl: empresa?.logoDataUrl, sublinha: cnpj },
    tituloJanela: `Fechamento ${competencia} — ${nome}`,
    corpo: [
      secaoDoPapel(`Fechamento da folha — ${rotulo}`, paragrafo(identificacao) + tabelaDosPassos(passos)),
      secaoDoPapel('Totais da folha', paragrafo(totais ? textoDosTotais(totais) : 'Sem folha fechada.')),
      secaoDoPapel(
        `Guias (${guias ? origemDasGuias(guias, mes) : '—'})`,
        paragrafo(guias ? textoDasGuias(guias) : '—'),
      ),
      secaoDoPapel('Prazos (Base Fiscal)', `<ul>${itens.join('')}</ul>`),
    ].join(''),
  })
}
