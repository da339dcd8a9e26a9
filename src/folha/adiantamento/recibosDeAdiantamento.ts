/*
 * Builds the printable receipts, one document per line received, each with a copy for the employee
 * and another for the company, all joined into a single result. The copies share the same body,
 * built once per line, and differ only in the note above it. Lines are neither sorted nor merged,
 * so a person with two lines gets two receipts.
 */
import type { Dia, Mes } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { assinaturasDoPapel, destaquesDoPapel, notaDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { costurarPapeis, montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { letraMiuda } from '@/data/papel/tabelaDeRegistros'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarCnpj, formatarCpf } from '@/data/texto/documento'
import { percentualEmTexto } from '@/data/texto/numeros'
import type { LinhaDoAdiantamento } from './tipos'

/**
 * These fields complement the line of the advance and may be missing: role and registration number
 * then print as a dash.
 */
type LinhaDoRecibo = LinhaDoAdiantamento & Partial<Record<'cpf' | 'cargo' | 'matricula', string | null>>

interface PedidoDosRecibos {
  linhas: readonly LinhaDoRecibo[]
  dataPagamento: Dia
  competencia: Mes
  empresa?: string | null
  cnpj?: string | null
  marca: MarcaDoPapel
}

/**
 * Returns plain text, with the company name as it came; `corpoDaVia` escapes the whole sentence
 * before placing it on the paper.
 */
const fraseDoReciboDeAdiantamento = (linha: LinhaDoAdiantamento, dataPagamento: Dia, empresa: string): string =>
  `Recebi de ${empresa} a quantia de ${formatarCentavos(linha.centavos)}, a título de adiantamento salarial (${percentualEmTexto(linha.pct)} sobre ${formatarCentavos(linha.baseCentavos)}), pago em ${diaBr(dataPagamento)}, que será descontada na folha de pagamento do mês.`

/**
 * The company name comes as its own argument because the one in the request may be empty, and the
 * caller has already settled which applies.
 */
function corpoDaVia(linha: LinhaDoRecibo, { dataPagamento, competencia }: PedidoDosRecibos, empresa: string): string {
  const { funcionarioNome: nome, cpf, cargo, matricula } = linha
  // These cells are joined straight into the table row's HTML, so name, role and registration
  // number must be escaped here.
  const celulas = [
    `<b>${escaparHtml(nome)}</b>${letraMiuda(cpf && `CPF ${formatarCpf(cpf)}`)}`,
    escaparHtml(cargo || '—'),
    escaparHtml(matricula || '—'),
  ]
  const colunas = ['Nome', 'Cargo', 'Matrícula'].map(cabecalho => ({ cabecalho }))
  return [
    secaoDoPapel('Colaborador', tabelaDoPapel(colunas, [`<tr><td>${celulas.join('</td><td>')}</td></tr>`])),
    destaquesDoPapel([
      {
        rotulo: 'Adiantamento',
        valor: formatarCentavos(linha.centavos),
        apoio: `${percentualEmTexto(linha.pct)} de ${formatarCentavos(linha.baseCentavos)}`,
      },
      { rotulo: 'Pago em', valor: diaBr(dataPagamento) },
      { rotulo: 'Competência', valor: mesBr(competencia), apoio: 'descontado na folha do mês' },
    ]),
    notaDoPapel(escaparHtml(fraseDoReciboDeAdiantamento(linha, dataPagamento, empresa))),
    assinaturasDoPapel([
      { nome, cargo, rotuloVazio: 'Colaborador', dicaVazio: 'assinatura e data do recebimento' },
      { nome: empresa, cargo: 'Departamento Pessoal', rotuloVazio: 'Pela empresa' },
    ]),
  ].join('')
}

export function recibosDeAdiantamento(pedido: PedidoDosRecibos): string {
  // The request's company and CNPJ replace those of the brand only when filled in: 'Norte' over a
  // brand 'Grupo' prints "Recebi de Norte", while null leaves 'Grupo'.
  const marca = {
    ...pedido.marca,
    ...(pedido.empresa && { empresa: pedido.empresa }),
    ...(pedido.cnpj && { sublinha: `CNPJ ${formatarCnpj(pedido.cnpj)}` }),
  }
  return costurarPapeis(
    pedido.linhas.map(linha => {
      // Uses the name already resolved in `marca`, so the heading, the sentence and the signature
      // name the same company.
      const corpo = corpoDaVia(linha, pedido, marca.empresa)
      const via = (numero: string, deQuem: string) => notaDoPapel(`<b>${numero}</b> via — ${deQuem}`) + corpo
      const primeira = via('1ª', 'Colaborador')
      // The first copy goes both as `corpo` and as the first of `paginas`; the tests count on the
      // sentence coming out twice per line, not three times.
      return montarPapel({
        relatorio: 'recibo-adiantamento',
        marca,
        titulo: 'Recibo de adiantamento salarial',
        identificacao: `${linha.funcionarioNome} · ${diaBr(pedido.dataPagamento)}`,
        selo: { texto: 'Duas vias' },
        corpo: primeira,
        paginas: [primeira, via('2ª', 'Empresa')],
        vias: true,
        tituloJanela: `Recibo de adiantamento — ${linha.funcionarioNome}`,
        rodape: 'CLT, art. 462 (desconto do adiantamento) · art. 464 (recibo)',
      })
    }),
  )
}
