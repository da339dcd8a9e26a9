/*
 * Builds the printable receipt for a medical certificate handed in, as two pages that differ only
 * in their copy label. montarReciboDeEntrega settles the name and the company header, has via
 * render one HTML body per entry in VIAS and passes the pages to montarPapel;
 * imprimirReciboDeEntrega opens the result. The printed note says the paper carries neither the
 * diagnosis nor the professional, so a new table row must not add them.
 */
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { abrirPapel } from '@/data/papel/abrir'
import { assinaturasDoPapel, dataDoPapel, notaDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { formatarCnpj, formatarCpf } from '@/data/texto/documento'
import { type GrupoDeAtestado, periodoDoAtestado } from './grupoDeAtestado'

export interface DadosDoRecibo {
  atestado: GrupoDeAtestado
  pessoa: Partial<Pick<Funcionario, 'nome' | 'matricula' | 'cpf' | 'cargo'>> | undefined
  empresa: Pick<Empresa, 'nome' | 'cnpj' | 'endereco'> | undefined
  doAmbiente: MarcaDoPapel
  quemImprime: string
}

/**
 * One page is rendered per entry, in this order. The badge text '2 vias' is written by hand
 * further down, so it has to change together with this list.
 */
const VIAS = ['1ª via — do colaborador', '2ª via — da empresa']

/**
 * dicaVazio drops an empty name or role before joining, so no stray separator is left.
 */
const assinante = (nome: string, cargo: string, rotuloVazio: string) => ({
  nome,
  cargo,
  rotuloVazio,
  dicaVazio: [nome, cargo].filter(Boolean).join(' · '),
})

/**
 * The default {} covers an undefined pessoa. nome arrives already settled by the caller, so both
 * copies print the same fallback.
 */
function via({ atestado, pessoa = {}, quemImprime }: DadosDoRecibo, nome: string, rotuloDaVia: string): string {
  const { matricula, cpf, cargo } = pessoa
  const dados = [matricula && `matrícula ${matricula}`, cpf && `CPF ${formatarCpf(cpf)}`, cargo].filter(Boolean)
  // Rows follow the order in which the keys are written. Labels are fixed text and go in raw,
  // while values are escaped; zero attachments print as a dash.
  const itens = Object.entries({
    Tipo: atestado.rotulo,
    Período: periodoDoAtestado(atestado),
    Dias: atestado.dias,
    'Emissão do papel': dataDoPapel(atestado.emitidoEm),
    'Entregue em': dataHoraBrAs(atestado.entregueEm),
    'Anexos recebidos': atestado.anexos.length || '—',
  }).map(([item, valor]) => `<tr><td>${item}</td><td>${escaparHtml(valor)}</td></tr>`)
  return [
    secaoDoPapel('Colaborador', `<p>${[`<b>${escaparHtml(nome)}</b>`, ...dados.map(escaparHtml)].join(' · ')}</p>`),
    secaoDoPapel('O que foi entregue', tabelaDoPapel([{ cabecalho: 'Item' }, { cabecalho: 'Informação' }], itens)),
    notaDoPapel(
      `A empresa recebeu o documento acima para registro. O recibo não traz o diagnóstico (CID) nem o profissional: esses dados ficam guardados só no departamento pessoal (LGPD, art. 11). ${rotuloDaVia}.`,
    ),
    assinaturasDoPapel([
      assinante(nome, 'Colaborador — entregou', 'Entregou'),
      assinante(atestado.situacaoPorNome || quemImprime, 'Departamento pessoal — recebeu', 'Recebeu'),
    ]),
  ].join('')
}

export function montarReciboDeEntrega(dados: DadosDoRecibo): string {
  const { pessoa, empresa, doAmbiente } = dados
  const nome = pessoa?.nome || 'Colaborador'
  const paginas = VIAS.map(rotulo => via(dados, nome, rotulo))
  // Missing parts are dropped before joining: an address without a CNPJ gives a single line, and
  // no company gives an empty string, turned into null below.
  const sublinha = [empresa?.cnpj && `CNPJ ${formatarCnpj(empresa.cnpj)}`, empresa?.endereco].filter(Boolean).join('\n')
  return montarPapel({
    relatorio: 'recibo-entrega-atestado',
    marca: { ...doAmbiente, empresa: empresa?.nome || doAmbiente.empresa, sublinha: sublinha || null },
    titulo: 'Recibo de entrega de atestado',
    identificacao: nome,
    tituloJanela: `Recibo de entrega — ${nome}`,
    selo: { texto: '2 vias' },
    emitidoEm: Date.now(),
    vias: true,
    corpo: paginas[0]!,
    paginas,
  })
}

/** Devolve por que o papel não abriu. */
export const imprimirReciboDeEntrega = (dados: DadosDoRecibo): string | null =>
  abrirPapel(montarReciboDeEntrega(dados), 'o recibo de entrega')
