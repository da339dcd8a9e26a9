/*
 * Settles which operator data serve a company, then says what they still lack. The company's own
 * record beats the old one shared by the whole environment, and the old one is accepted only when
 * it can be tied to that company; otherwise the result is a refusal with a sentence for the user.
 * The other functions take the data already resolved and judge them by layout: unfilled fields and
 * an unknown VR product on one side, points awaiting a first accepted order on the other.
 */
import type { Empresa } from '@/cadastro/tipos'
import { textoAparado } from '@/data/texto/basico'
import { formatarCnpj, limparDocumento } from '@/data/texto/documento'
import { CAMPOS_DA_OPERADORA, type CampoDaOperadora, obrigatorioNo, partesDoRotulo } from './campos'
import { OPERADORAS, ORDEM_DAS_ABAS } from './operadoras'
import type { CodigoDaOperadora, DadosAntigosDaOperadora, DadosDaOperadora } from './tipos'
import { normalizarCodigo, preenchido } from './valores'
import { PRODUTOS_DA_VR } from './vr/produtos'

/**
 * Check `ok` before reading anything else. `nenhum` is still a success: the company is valid, but
 * nothing has been filled in for it yet.
 */
export type DadosResolvidos =
  | { ok: true; dados: DadosDaOperadora; origem: 'empresa' | 'legado' | 'nenhum'; cnpj: string; razaoSocial: string }
  | { ok: false; motivo: string }

interface OndeProcurar {
  empresaId: string | null | undefined
  /** As ativas. */
  empresas: readonly Pick<Empresa, 'id' | 'nome' | 'cnpj'>[]
  porEmpresa?: Readonly<Record<string, DadosDaOperadora | null>> | null
  legado?: DadosAntigosDaOperadora | null
}

/** Sem a marca do teste e sem dizer de quem são: só isso não é cadastro. */
export function soOsAjustes(dados: DadosAntigosDaOperadora | null | undefined): DadosDaOperadora {
  // Taking these three out lets `preenchido` judge the settings alone. Null or absent data become
  // an empty object.
  const { homologado: _marcas, cnpj: _cnpj, razaoSocial: _nome, ...ajustes } = dados ?? {}
  return ajustes
}

/**
 * Counted after `limparDocumento`, and only the length is compared here. `12.ABC.345/01DE-35` has
 * 14 positions and passes; the VR header check is what objects to its letters.
 */
const POSICOES_DO_CNPJ = 14
const ONDE_CADASTRAR = 'em Parâmetros DP → Dados das operadoras.'
const recusa = (motivo: string): DadosResolvidos => ({ ok: false, motivo })

/** O CNPJ sai sem a pontuação, mas com as letras que tiver. */
export function dadosDaOperadoraDaEmpresa({ empresaId, empresas, porEmpresa, legado }: OndeProcurar): DadosResolvidos {
  // Old data holding nothing but a CNPJ, a name or a test mark count as none, so they can neither
  // serve a company nor cause a refusal.
  const antigos = legado && preenchido(soOsAjustes(legado)) ? legado : null
  const cnpjAntigo = limparDocumento(antigos?.cnpj)
  // With no company to supply the CNPJ, the old data serve only if they carry a complete one
  // themselves.
  if (!empresaId)
    return antigos && cnpjAntigo.length === POSICOES_DO_CNPJ
      ? { ok: true, dados: antigos, origem: 'legado', cnpj: cnpjAntigo, razaoSocial: antigos.razaoSocial ?? '' }
      : recusa(
          'estas fichas não dizem de qual empresa a pessoa é — cadastre a empresa em Administração → Empresas e vincule na ficha (o arquivo leva o CNPJ dela).',
        )
  // The list holds active companies, so an inactive one is simply not found and gets the same
  // refusal as one that does not exist.
  const empresa = empresas.find(({ id }) => id === empresaId)
  if (!empresa)
    return recusa('a empresa destas fichas não está cadastrada (ou está inativa) em Administração → Empresas.')
  const { nome } = empresa
  const cnpj = limparDocumento(empresa.cnpj)
  if (cnpj.length !== POSICOES_DO_CNPJ)
    return recusa(
      `a empresa ${nome} está sem CNPJ válido em Administração → Empresas — ele vai no cabeçalho do arquivo.`,
    )

  const proprios = porEmpresa?.[empresaId] ?? {}
  const daEmpresa = { ok: true, cnpj, razaoSocial: nome } as const
  // Judged without the test mark: a company that has only marked the test must not hide the old
  // settings that still apply to it.
  if (preenchido(soOsAjustes(proprios))) return { ...daEmpresa, dados: proprios, origem: 'empresa' }
  // Returns `proprios` rather than an empty object, so a test mark saved on its own is kept.
  if (!antigos) return { ...daEmpresa, dados: proprios, origem: 'nenhum' }
  // A CNPJ in the old data must match this company's. Without one, they are accepted when there is
  // at most one active company: with Alfa alone they serve it, with Alfa and Beta they are
  // refused. The company's own `homologado` replaces the old one whole, with no merging operator
  // by operator.
  if (cnpjAntigo ? cnpjAntigo === cnpj : empresas.length <= 1)
    return {
      ...daEmpresa,
      dados: { ...antigos, homologado: proprios.homologado ?? antigos.homologado },
      origem: 'legado',
    }
  return recusa(
    cnpjAntigo
      ? `os dados antigos da operadora (um só para o ambiente) são do CNPJ ${formatarCnpj(cnpjAntigo)}, não do da ${nome} (${formatarCnpj(cnpj)}) — cadastre os dela ${ONDE_CADASTRAR}`
      : `os dados antigos da operadora não dizem de qual CNPJ são, e o grupo tem ${empresas.length} empresas — cadastre os da ${nome} ${ONDE_CADASTRAR}`,
  )
}

export interface FaltaNosDados {
  item: string
  frase: string
  campo: CampoDaOperadora
}

export function faltasNosDadosDaOperadora(layout: string, dados: DadosDaOperadora): FaltaNosDados[] {
  // `filter` makes a new array, so sorting it leaves the shared catalogue untouched. The sort is
  // stable: within a tab, fields keep the catalogue's order.
  const faltas = CAMPOS_DA_OPERADORA.filter(campo => obrigatorioNo(layout, campo) && !preenchido(dados[campo.chave]))
    .sort((a, b) => ORDEM_DAS_ABAS.indexOf(a.aba) - ORDEM_DAS_ABAS.indexOf(b.aba))
    .map(campo => ({
      item: campo.rotulo.toLowerCase(),
      frase: `Falta preencher "${partesDoRotulo(campo.rotulo).curto}": sem isso o arquivo da ${OPERADORAS[layout as CodigoDaOperadora].nome} não sai.`,
      campo,
    }))
  // An empty product is not an unknown one and passes here. Codes are normalized before the
  // lookup, so `axr` is accepted as `AXR`. This item is pushed after the sort and therefore comes
  // last, whatever its tab.
  const produto = textoAparado(dados.vrProduto)
  if (layout === 'vr' && produto && !PRODUTOS_DA_VR.has(normalizarCodigo(produto)))
    faltas.push({
      item: `produto "${produto}" não existe no manual da VR`,
      frase: `O produto "${produto}" da VR não existe no manual dela — escolha um da lista.`,
      campo: CAMPOS_DA_OPERADORA.find(({ chave }) => chave === 'vrProduto')!,
    })
  return faltas
}

/** O que só o primeiro pedido aceito confirma. */
export function pendenciasDeHomologacao(layout: string, dados: DadosDaOperadora): string[] {
  // One accepted order, known by its `em`, settles every pending point of that layout at once. A
  // mark set to null counts as not accepted.
  if (dados.homologado?.[layout]?.em) return []
  switch (layout) {
    case 'riocard':
      return [
        'Layout oficial conferido contra os exemplos do manual — falta o primeiro pedido aceito pela RioCard (a matrícula tem de ser a mesma do cadastro de usuários dela).',
      ]
    case 'apb':
      // `||` rather than `??`, so an empty string also means cents.
      return [
        `Casas decimais do valor: vai em ${(dados.formatoValor || 'centavos') === 'centavos' ? 'CENTAVOS (R$ 4,70 = 470)' : 'REAIS INTEIROS'} — os manuais não trazem exemplo preenchido.`,
        'Quantidade vai como o TOTAL do mês e os dias trabalhados como 001 (o manual autoriza) — confirme que a operadora não multiplica de novo.',
      ]
    case 'alelo':
      // The version is padded to two digits: `7` is shown as V07, and a blank one as V04.
      return [
        `Versão do layout: vai como V${(textoAparado(dados.aleloVersao) || '04').padStart(2, '0')} — a referência aberta é a V4 e o mercado fala em V7; a Alelo entrega o documento só a quem contrata.`,
        'A quantidade de cada condução vai como o TOTAL do mês (o registro 4 confere: total = valor × quantidade).',
      ]
    case 'vr':
      return [
        'Leiaute conferido contra o gerador oficial da VR (planilha GERADOR_VRPAT, layout 011) — falta o primeiro arquivo deste sistema aceito no portal Cliente RH.',
      ]
    default:
      return []
  }
}
