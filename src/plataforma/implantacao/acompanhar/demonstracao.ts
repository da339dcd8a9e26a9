/*
 * Builds the demonstration's documents for one implantation halfway through, starting from the
 * companies that the demonstration register already holds. `gerar` turns those companies into
 * answers, indexes the answers by question, and uses that index both for the area summary and for
 * the comparison of the company answer with the register. Company items are numbered by position,
 * so answers and applied records match only while both walk the same array in the same order.
 * Dates are counted from the `hoje` received, which keeps the story the same age whenever it is
 * generated.
 */
import type { Empresa } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { limparDocumento } from '@/data/texto/documento'
import type {
  AplicacaoDaImplantacao,
  ItemAplicado,
  LinkDaImplantacao,
  PessoaDaImplantacao,
  RespostaDaPergunta,
  ResumoDaArea,
  ResumoDaImplantacao,
} from '../colecoes'
import { EMPRESAS_DO_GRUPO } from '../perguntas/daEmpresa'
import { resumirAreas } from '../progresso'
import { perguntaPorId } from '../questionario'
import { type AreaDaImplantacao, areasDaImplantacao, type RespostaDaImplantacao, type Valores } from '../tipos'
import { alvosDaResposta, compararComORegistro, situacaoAoComparar } from './alvos'
import { CADASTRO_INTEIRO } from './etapas'

const pessoa = (nome: string, usuario: string): PessoaDaImplantacao => ({
  nome,
  email: `${usuario}@demonstracao.example`,
  whatsapp: '',
})
const HELENA = pessoa(QUEM_ENTRA.admin.nome, 'helena')
const ROSANA = pessoa(QUEM_ENTRA.rh.nome, 'rosana')
const OTAVIO = pessoa(QUEM_ENTRA.financeiro.nome, 'otavio')

/**
 * Counts days backwards, so a negative `haDias` lands in the future: with `hoje` at 2026-12-28, 6
 * days and hour 13 give 2026-12-22T13:20, while -80 gives a date 80 days ahead.
 */
const asHoras = (hoje: Dia, haDias: number, hora: number) =>
  `${somarDias(hoje, -haDias)}T${String(hora).padStart(2, '0')}:20:00.000Z`

/**
 * The list answer uses this id as `_id` and the per-company answers use it as key; changing one
 * without the other would leave those answers pointing at no company.
 */
const itemDaEmpresa = (i: number) => `empresa${i + 1}`

/** O que já está no cadastro, com o telefone que mudou. */
function respostaDaEmpresa({ nome, cnpj, emailContato, enderecoPartes: partes }: Empresa, i: number): Valores {
  // The email and the address are spread in conditionally, so a company without them gets no such
  // keys instead of keys holding undefined. The phone differs per company: index 0 gives
  // 2125550180, index 1 gives 2125550181.
  return {
    nome,
    cnpj: limparDocumento(cnpj),
    telefone: `2125550${180 + i}`,
    ...(emailContato && { email: emailContato }),
    ...(partes && {
      cep: partes.cep.replace(/\D/g, ''),
      logradouro: partes.logradouro,
      numero: partes.numero,
      bairro: partes.bairro,
      cidade: partes.municipio,
      uf: partes.uf,
    }),
  }
}

const unica = (valores: Valores): RespostaDaImplantacao => ({ forma: 'unica', valores })

function respostasDeExemplo(
  empresas: readonly Empresa[],
): [id: string, por: PessoaDaImplantacao, RespostaDaImplantacao][] {
  // Calls `valores` once for each company, so an answer can depend on the company's own data, as
  // the tax regime below does.
  const porEmpresa = (valores: (empresa: Empresa) => Valores): RespostaDaImplantacao => ({
    forma: 'porEmpresa',
    porEmpresa: Object.fromEntries(empresas.map((empresa, i) => [itemDaEmpresa(i), valores(empresa)])),
  })
  const itens = empresas.map((empresa, i) => ({ _id: itemDaEmpresa(i), valores: respostaDaEmpresa(empresa, i) }))
  // The order counts: `gerar` derives the day and hour of each answer from its position here.
  return [
    [EMPRESAS_DO_GRUPO, HELENA, { forma: 'lista', itens }],
    ['esocial', HELENA, porEmpresa(() => ({ jaEnvia: false }))],
    ['contador', OTAVIO, unica({ nome: QUEM_ENTRA.contador.nome, email: 'beatriz@sampaio.example' })],
    [
      'tributos',
      OTAVIO,
      porEmpresa(({ regimeTributario = 'presumido' }) => ({
        regime: regimeTributario,
        ...(regimeTributario === 'simples' && { anexo: 'IV' }),
      })),
    ],
    ['pagamentos', OTAVIO, unica({ outraPessoaAprova: true })],
    ['ponto', ROSANA, unica({ tolerancia: 10, intervalo: 60 })],
    ['setores', ROSANA, unica({ nomes: 'Operações, RH, Financeiro' })],
  ]
}

/** O que entrou quando a área das empresas foi conferida. */
function aplicacoesDeExemplo(
  orgId: string,
  empresas: readonly Empresa[],
  resposta: RespostaDaImplantacao | null,
  mesAtual: string,
): AplicacaoDaImplantacao[] {
  const pergunta = perguntaPorId(EMPRESAS_DO_GRUPO)!
  return alvosDaResposta(pergunta, resposta).map((alvo, i) => {
    // Pairs target and company by index, which needs one target per company in the same order.
    // `id` is set apart as the record's id, and `nome` goes back into the compared data because
    // the answer also has a name.
    const { id: registroId, nome, ...dados } = empresas[i]!
    const comparados = compararComORegistro(alvo, { registroDe: () => undefined, mesAtual }, { ...dados, nome })
    return {
      id: `${orgId}_${pergunta.id}_${alvo.item}`,
      orgId,
      setor: pergunta.setor,
      perguntaId: pergunta.id,
      item: alvo.item,
      colecao: 'empresas',
      registroId,
      rotulo: `Empresa ${nome}`,
      itens: [
        { campo: CADASTRO_INTEIRO, rotulo: 'Cadastro', novo: { nome }, situacao: 'igual' },
        ...comparados.map(
          (comparado): ItemAplicado => ({
            campo: comparado.campo,
            rotulo: comparado.rotulo,
            novo: comparado.novo,
            noSistema: comparado.noSistema,
            situacao: situacaoAoComparar(comparado),
          }),
        ),
      ],
    }
  })
}

/** No meio do caminho: uma área conferida, uma por conferir, duas a ser respondidas e uma que ninguém abriu. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar(hoje, acervo, orgId) {
    const empresas = acervo<Empresa>('empresas')
    // Two answers fall on each day, at 13:20 and 14:20. Index 3 gives 6 - 1 = 5 days ago at 14:20;
    // the seventh answer, index 6, falls 3 days ago.
    const respostas = respostasDeExemplo(empresas).map(
      ([perguntaId, por, valor], i): RespostaDaPergunta => ({
        id: `${orgId}_${perguntaId}`,
        orgId,
        setor: perguntaPorId(perguntaId)!.setor,
        perguntaId,
        valor,
        naoSei: false,
        nota: '',
        versao: 1,
        em: asHoras(hoje, 6 - Math.floor(i / 2), 13 + (i % 2)),
        por,
      }),
    )
    const porPergunta = new Map(respostas.map(resposta => [resposta.perguntaId, resposta]))
    // The cast allows a summary with just the two dates; a null `conferidoEm` is an area finished
    // but still to be checked.
    const terminada = (haDias: number, conferidoEm: string | null) =>
      ({ concluidoEm: asHoras(hoje, haDias, 18), conferidoEm }) as ResumoDaArea
    const antes: Partial<Record<AreaDaImplantacao, ResumoDaArea>> = {
      empresas: terminada(5, asHoras(hoje, 4, 12)),
      fiscal: terminada(3, null),
    }
    // The start, 8 days ago, comes before the oldest answer, 6 days ago. The fields from
    // `resumirAreas` are spread last, so they win over any of the same name above.
    const resumo: ResumoDaImplantacao = {
      id: orgId,
      orgId,
      orgNome: 'Demonstração',
      iniciadaEm: asHoras(hoje, 8, 12),
      andouEm: asHoras(hoje, 1, 15),
      situacao: 'aberta',
      ...resumirAreas(porPergunta, antes),
    }
    const responsaveis: Partial<Record<LinkDaImplantacao['setor'], PessoaDaImplantacao>> = {
      unificado: HELENA,
      dp: ROSANA,
      financeiro: OTAVIO,
    }
    // One unified link plus one per area; a sector with no entry in `responsaveis` gets null, a
    // link nobody holds yet.
    const links = (['unificado', ...areasDaImplantacao.map(({ id }) => id)] as const).map(
      (setor): LinkDaImplantacao => ({
        id: `${orgId}_${setor}`,
        orgId,
        setor,
        responsavel: responsaveis[setor] ?? null,
        contatos: [],
        acessoDoCodigo: { modo: 'lista', emails: [] },
        valeAte: asHoras(hoje, -80, 12),
        revogadoEm: null,
      }),
    )
    const daEmpresa = porPergunta.get(EMPRESAS_DO_GRUPO)?.valor ?? null
    return [
      documento('/implantacoes', resumo),
      ...respostas.map(resposta => documento('/implantacoes_respostas', resposta)),
      ...links.map(link => documento('/implantacoes_links', link)),
      ...aplicacoesDeExemplo(orgId, empresas, daEmpresa, hoje.slice(0, 7)).map(aplicacao =>
        documento('/implantacoes_aplicacoes', aplicacao),
      ),
    ]
  },
}
