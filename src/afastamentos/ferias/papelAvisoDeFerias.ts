/*
 * Builds the printable vacation notice as HTML, in two copies with the same content, one for the
 * employee and one for the company. The dates and names are first turned into variables, which
 * fill the configurable texts; those texts and the tables become named sections,
 * montarCorpoDoPapel assembles them into one body, and montarPapel lays the copies out as pages.
 * The employee and accrual tables are exported because the vacation receipt prints them too.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diasDeAvisoDeFerias } from '@/data/calendario/feriados'
import {
  assinaturasDoPapel,
  dataDoPapel,
  destaquesDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarCorpoDoPapel } from '@/data/papel/corpo'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml, textoEmHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { textoDoPapel } from '@/data/papel/textosDosPapeis'
import { formatarCnpj, formatarCpf } from '@/data/texto/documento'

/**
 * Dates are ISO days, and fim is the last day off, not the day of return. The optional fields only
 * remove or blank their own part of the paper: without pagarAteISO there is no payment highlight,
 * and without both accrual dates there is no period section.
 */
export interface DadosDoAvisoDeFerias {
  func: { nome: string; cpf?: string; cargo?: string; matricula?: string; admissao?: Dia }
  inicio: Dia
  fim: Dia
  diasGozados: number
  diasAbono: number
  pagarAteISO?: Dia
  aquisitivoDe?: Dia
  aquisitivoAte?: Dia
  empresa?: { nome?: string; cnpj?: string } | null
}

const TIPO = 'aviso-ferias'

/** Nome, cargo, matrícula e admissão: a primeira tabela dos papéis de férias. */
export const tabelaDoColaborador = ({ nome, cpf, cargo, matricula, admissao }: DadosDoAvisoDeFerias['func']): string =>
  tabelaDoPapel(
    ['Nome', 'Cargo', 'Matrícula', 'Admissão'].map(cabecalho => ({ cabecalho })),
    [
      `<tr><td><b>${escaparHtml(nome)}</b>${cpf ? `<br/><small style="color:#64748b">CPF ${escaparHtml(formatarCpf(cpf))}</small>` : ''}</td><td>${escaparHtml(cargo || '—')}</td><td>${escaparHtml(matricula || '—')}</td><td>${dataDoPapel(admissao)}</td></tr>`,
    ],
  )

/**
 * Both dates are required here, so callers test for them first and leave the whole section out
 * when either is missing.
 */
export const tabelaDoAquisitivo = (de: Dia, ate: Dia): string =>
  tabelaDoPapel(
    [{ cabecalho: 'De' }, { cabecalho: 'Até' }],
    [`<tr><td>${dataDoPapel(de)}</td><td>${dataDoPapel(ate)}</td></tr>`],
  )

/** O aviso que a empresa entrega pelo menos trinta dias antes (CLT, art. 135), em duas vias. */
export function papelAvisoDeFerias(dados: DadosDoAvisoDeFerias, marca: MarcaDoPapel): string {
  const { func, inicio, fim, diasGozados, diasAbono, pagarAteISO, aquisitivoDe, aquisitivoAte, empresa } = dados
  // The last day is still vacation, so work resumes one day later: an end on 28/02/2026 gives
  // 01/03/2026.
  const retorno = dataDoPapel(somarDias(fim, 1))
  // An empty company name also falls back to the one in the brand, which is why this uses || and
  // not ??.
  const nomeDaEmpresa = (empresa?.nome || marca.empresa).trim()
  const datas = { inicio: dataDoPapel(inicio), fim: dataDoPapel(fim), retorno }
  // The variables for the abono sentence itself. That sentence is one of the variables of the
  // final texts, so it has to be rendered first, from a set where abono is still empty.
  const semAbono = {
    ...datas,
    colaborador: func.nome,
    empresa: nomeDaEmpresa,
    dias: diasGozados,
    antecedencia: diasDeAvisoDeFerias,
    dias_abono: diasAbono,
    abono: '',
  }
  // With no days sold the variable is an empty string, so a text that uses it says nothing about
  // abono.
  const vars = { ...semAbono, abono: diasAbono > 0 ? textoDoPapel(TIPO, 'fraseAbono', semAbono) : '' }
  const texto = (chave: string) => textoDoPapel(TIPO, chave, vars)
  const secoes = {
    colaborador: secaoDoPapel(texto('secaoColaborador'), tabelaDoColaborador(func)),
    destaques: destaquesDoPapel([
      { rotulo: 'Início', valor: datas.inicio },
      { rotulo: 'Último dia', valor: datas.fim },
      { rotulo: 'Retorno ao trabalho', valor: retorno, apoio: 'primeiro dia após as férias' },
      {
        rotulo: 'Dias',
        valor: String(diasGozados),
        apoio: diasAbono > 0 ? `+ ${diasAbono} vendidos (abono)` : null,
      },
      ...(pagarAteISO ? [{ rotulo: 'Pagamento até', valor: dataDoPapel(pagarAteISO), apoio: 'art. 145' }] : []),
    ]),
    periodo:
      aquisitivoDe && aquisitivoAte
        ? secaoDoPapel(texto('secaoPeriodo'), tabelaDoAquisitivo(aquisitivoDe, aquisitivoAte))
        : '',
    comunicado: notaDoPapel(textoEmHtml(texto('comunicado'))),
    assinaturas: assinaturasDoPapel([
      {
        nome: func.nome,
        cargo: func.cargo,
        declaracao: texto('declaracaoCiencia'),
        rotuloVazio: 'Ciência do colaborador',
        dicaVazio: 'assinatura e data do recebimento',
        respondeNoPortal: true,
      },
      {
        nome: nomeDaEmpresa,
        cargo: texto('cargoEmpresa'),
        rotuloVazio: 'Pela empresa',
        dicaVazio: texto('cargoEmpresa'),
      },
    ]),
  }
  // The last argument lets the body builder draw a signature block for a single signer, in the
  // same style as the assinaturas section.
  const corpo = montarCorpoDoPapel(TIPO, secoes, vars, assinante => assinaturasDoPapel([assinante]))
  // Both copies share one corpo and differ only in this heading, so a change to the sections
  // reaches the two of them.
  const via = (qual: string, para: string) => notaDoPapel(`<b>${qual} via</b> — ${para}`) + corpo
  return montarPapel({
    relatorio: TIPO,
    marca: {
      ...marca,
      ...(empresa?.nome && { empresa: empresa.nome }),
      ...(empresa?.cnpj && { sublinha: `CNPJ ${formatarCnpj(empresa.cnpj)}` }),
    },
    titulo: texto('titulo'),
    identificacao: datas.inicio,
    selo: { texto: 'Duas vias' },
    corpo: '',
    paginas: [via('1ª', 'Colaborador'), via('2ª', 'Empresa')],
    vias: true,
    tituloJanela: `Aviso de férias — ${func.nome}`,
    rodape: escaparHtml(texto('rodape')),
  })
}
