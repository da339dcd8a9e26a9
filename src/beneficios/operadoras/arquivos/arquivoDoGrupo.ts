/*
 * Produces the benefit file for one company, and one card system when there is one, or explains
 * why it cannot. The company's data comes first, then people with blocking problems are set aside,
 * the layout is checked, the file is generated and its total is read back. A failure at any of
 * these stages returns no file. People set aside are reported in `fora` even when the group ends
 * up blocked.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { diaDaCompetencia } from '../../transporte/cartoes'
import { taxaDaOperadora } from '../../transporte/taxaDaOperadora'
import { CAMPOS_DA_OPERADORA } from '../campos'
import { dadosDaOperadoraDaEmpresa } from '../dadosDaEmpresa'
import { CODIGOS_DAS_OPERADORAS } from '../operadoras'
import { acharLayout } from '../planilhas/layouts'
import { conferirLinhasDoLayout, linhasDoArquivo } from '../planilhas/planilha'
import { arquivoDeCadastroRioCard, ROTULO_DO_CADASTRO } from '../riocard/cadastro'
import { produtoDoVale } from '../vr/produtos'
import { conferirNoLeiaute } from './conferirNoLeiaute'
import { gerarArquivoDaOperadora } from './gerarArquivoDaOperadora'
import { fraseDaSomaDiferente, somaLidaDeVolta } from './somaLidaDeVolta'
import type {
  AjustesDosArquivos,
  ArquivoDoMes,
  ArquivosDoMes,
  BloqueioDoLeiaute,
  GrupoDoArquivo,
  PedidoDeArquivo,
} from './tipos'
import { pontosAConfirmar } from './tradutores'

/** Numa planilha, quem tem um problema fica de fora, e o arquivo dos outros sai. */
function peneirar(layoutId: string, pedido: PedidoDeArquivo, { empresaId, sistema }: GrupoDoArquivo) {
  // A layout not found here yields no row problems, so everybody goes on to the later checks.
  const layout = acharLayout(layoutId)
  const problemas = layout ? conferirLinhasDoLayout(linhasDoArquivo(layout, pedido), layout) : []
  const barrados = agruparPor(
    problemas.filter(({ bloqueia }) => bloqueia),
    ({ pessoaId }) => pessoaId,
  )
  return {
    pessoas: pedido.pessoas.filter(({ func }) => !barrados.has(func.id)),
    fora: pedido.pessoas.flatMap(({ func: { id: pessoaId, nome }, carregarCentavos: valorCentavos }) => {
      // The set removes repeated reasons. Someone with none gets an empty text and is left out of
      // `fora`.
      const motivo = [...new Set(barrados.get(pessoaId)?.map(({ motivo }) => motivo))].join('; ')
      return motivo ? { pessoaId, nome, empresaId, sistema, motivo, valorCentavos } : []
    }),
    avisos: problemas.flatMap(({ nome, motivo, bloqueia }) => (bloqueia ? [] : `${nome}: ${motivo}`)),
  }
}

function comDestino({ texto, aba, campo }: BloqueioDoLeiaute, layoutId: string, empresaId: string) {
  // A link to the settings needs both a tab and a known operator code; otherwise just the text is
  // returned.
  const operadora = CODIGOS_DAS_OPERADORAS.find(codigo => codigo === layoutId)
  if (!aba || !operadora) return { texto }
  const tecnico = CAMPOS_DA_OPERADORA.find(({ chave }) => chave === campo)?.onde
  return { texto, destino: { empresaId, operadora, aba, campo: campo ?? null, ...(tecnico && { tecnico }) } }
}

function complementosDe(
  layoutId: string,
  pedido: PedidoDeArquivo,
): Pick<ArquivoDoMes, 'complementos' | 'complementosBloqueados'> {
  // A registration file that fails is listed as a blocked complement and does not hold back the
  // main file.
  const cadastro = layoutId === 'riocard' ? arquivoDeCadastroRioCard(pedido) : null
  return {
    complementos: cadastro?.ok ? [cadastro.arquivo] : [],
    complementosBloqueados: cadastro && !cadastro.ok ? [{ rotulo: ROTULO_DO_CADASTRO, motivos: cadastro.motivos }] : [],
  }
}

/** O arquivo de uma empresa (e de um cartão) só sai se, lido de volta, soma o que as pessoas dele têm a carregar. */
export function arquivoDoGrupo(
  layoutId: string,
  grupo: GrupoDoArquivo,
  doGrupo: Omit<PedidoDeArquivo, 'dados' | 'cnpj' | 'razaoSocial'>,
  ajustes: AjustesDosArquivos,
  notas: readonly string[],
): ArquivosDoMes {
  const { empresaId, sistema } = grupo
  const empresa = dadosDaOperadoraDaEmpresa({ ...ajustes, empresaId })
  if (!empresa.ok) return { arquivos: [], bloqueios: [{ ...grupo, motivos: [{ texto: empresa.motivo }] }], fora: [] }

  const { dados, cnpj, razaoSocial, origem } = empresa
  const { pessoas, fora, avisos: dasLinhas } = peneirar(layoutId, { ...doGrupo, dados, cnpj, razaoSocial }, grupo)
  // With everyone set aside there is no block to report: `fora` already holds each reason.
  if (!pessoas.length) return { arquivos: [], bloqueios: [], fora }
  // From here on the order holds just the remaining people, so the expected total and the head
  // count match the file's content.
  const pedido = { ...doGrupo, dados, cnpj, razaoSocial, pessoas }
  const bloquear = (motivos: BloqueioDoLeiaute[]): ArquivosDoMes => ({
    arquivos: [],
    bloqueios: [{ ...grupo, motivos: motivos.map(motivo => comDestino(motivo, layoutId, empresaId)) }],
    fora,
  })

  const { bloqueios, avisos } = conferirNoLeiaute(layoutId, pedido)
  if (bloqueios.length) return bloquear(bloqueios)
  const gerado = gerarArquivoDaOperadora(layoutId, pedido)
  if (!gerado) return bloquear([{ texto: `o formato "${layoutId}" não existe.` }])
  // The total comes from the generated text, not from the input, so an amount lost or altered
  // while writing shows up.
  const total = somaLidaDeVolta(layoutId, gerado.conteudo, { formatoValorAPB: dados.formatoValor })
  const esperado = pessoas.reduce((soma, { carregarCentavos }) => soma + carregarCentavos, 0)
  // The match must be exact, in cents: two people with 5000 and 7000 need 12000, and 11900 blocks
  // the file.
  if (total !== esperado) {
    // In this layout the whole-number format can itself cause the difference, so the message leads
    // to that setting.
    const peloFormato = layoutId === 'apb' && dados.formatoValor === 'inteiro'
    const texto = fraseDaSomaDiferente(total, esperado)
    return bloquear([peloFormato ? { texto, aba: 'essencial', campo: 'formatoValor' } : { texto }])
  }

  const dia = diaDaCompetencia(pedido.competencia)
  // Without a card system no fee is looked up, and both `taxa` and `modoDeCompra` end up null.
  const compra = sistema ? taxaDaOperadora(sistema, total, dia, dados.compraPorSistema, ajustes.taxas) : null
  const arquivo: ArquivoDoMes = {
    ...gerado,
    ...grupo,
    cnpj,
    layoutId,
    origemDosDados: origem,
    ...complementosDe(layoutId, pedido),
    pessoas: pessoas.length,
    totalArquivoCentavos: total,
    produtoVR: layoutId === 'vr' ? produtoDoVale(pedido.beneficio === 'VA' ? 'VA' : 'VR', dados) : null,
    taxa: compra?.taxa ?? null,
    modoDeCompra: compra?.modo ?? null,
    aHomologar: pontosAConfirmar(layoutId, dados),
    avisos: [...notas, ...avisos, ...dasLinhas],
  }
  return { arquivos: [arquivo], bloqueios: [], fora }
}
