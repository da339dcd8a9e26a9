/*
 * Lets the user check, generate and download the file that takes an approved benefit order to the
 * supplier, then read the supplier's return. usePreviaDoArquivo builds the file in the browser to
 * feed the check, the portal steps and the return reader, while gerar asks the server for the file
 * that is really downloaded. The chosen tradutorId goes to both, so the preview and the server
 * work on the same format. The hash of the registered file links the two sides: when a rebuild no
 * longer matches it, the steps give way to a request to generate again.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { Download } from 'lucide-react'
import { useMemo, useState } from 'react'
import { empresasAtivas } from '@/cadastro/empresas/empresasAtivas'
import { useParametrosDP } from '@/cadastro/parametros'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { comPontoFinal } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { sha256Hex } from '@/data/texto/sha256'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { baixarArquivo } from '../operadoras/arquivoDaOperadora'
import { type ArquivoDoTradutor, arquivoDoTradutor } from '../operadoras/arquivos/arquivoDoTradutor'
import { ajustesDosArquivos } from '../operadoras/arquivos/arquivosDoMes'
import { roteiroDoTradutor, tradutoresDoPedido } from '../operadoras/arquivos/tradutores'
import { dadosDaOperadoraDaEmpresa } from '../operadoras/dadosDaEmpresa'
import { LinkPreencherAgora } from '../operadoras/tela/LinkPreencherAgora'
import { ProdutoNoPortalVR } from '../operadoras/tela/ProdutoNoPortalVR'
import { produtoDoVale } from '../operadoras/vr/produtos'
import { arquivoEmVigor } from '../pedidos/estados'
import { FORMAS_DE_PAGAMENTO } from '../pedidos/prazos'
import type { DiferencaDoCongelamento } from '../pedidos/proposta'
import { leParametrosDoEscritorio, movePedidos } from '../pedidos/quemPode'
import type { ArquivoDoPedido, CabecalhoDoPedido, LinhasDoPedido } from '../pedidos/tipos'
import { avisoDePessoas } from '../pedidos/travasEAvisos'
import { valorComprado } from '../pedidos/valorDaLinha'
import { EnvioPelaApi } from './api/EnvioPelaApi'
import { arquivoEnviado } from './retorno/arquivoEnviado'
import { LeitorDoRetorno } from './retorno/LeitorDoRetorno'
import type { PedidoNaTela } from './usePedidoNaTela'

/**
 * Types come from the server module and are erased on build; the call goes by the name in the
 * string.
 */
const beneficioPedidoArquivo =
  noServidor<typeof import('../operadoras/servidor/beneficioPedidoArquivo.funcao')>('beneficioPedidoArquivo')

/** Só para mostrar: o arquivo que se baixa é o que o servidor gera e registra. */
function usePreviaDoArquivo(pedido: CabecalhoDoPedido, linhas: LinhasDoPedido, tradutorId?: string) {
  const { config, carregando } = useParametrosDP()
  const empresas = useCollection('empresas')
  const baseLegal = useFonteDaBase()
  // Until the settings and the companies have arrived the preview is null, which the screen shows
  // as a skeleton. Building earlier would report data as missing when it was just not loaded yet.
  const lendo = carregando || empresas.carregando
  return useMemo(() => {
    if (lendo) return null
    const ajustes = ajustesDosArquivos(config, empresasAtivas(empresas.data))
    // The instant is a parameter so that the same recipe serves for a file made now and for one
    // made in the past.
    const gerar = (agora: Date) => arquivoDoTradutor(pedido, linhas, { ...ajustes, tradutorId, agora }, baseLegal)
    // Rebuilds with the instant saved in the registered file. Using the current time could make
    // the content differ for that reason alone, and the comparison by hash would then say nothing
    // about the data.
    const refazer = ({ em }: ArquivoDoPedido) => gerar(new Date(em))?.arquivo?.conteudo
    const resultado = gerar(new Date())
    // Looked up by the format in use, so a file registered for another format is not compared with
    // this one.
    const registrado = resultado && arquivoEmVigor(pedido, resultado.tradutor.id)
    const empresa = dadosDaOperadoraDaEmpresa({ ...ajustes, empresaId: pedido.empresaId })
    // Ends up as the benefit name when the layout is 'vr' and the benefit is not VT; otherwise it
    // is falsy and no product is looked up.
    const vale = resultado?.tradutor.layout === 'vr' && pedido.beneficio !== 'VT' && pedido.beneficio
    // aConferir is null when no file is registered or the order is no longer 'aprovado': an order
    // already sent is not checked for changed data. refazer goes out too, because the return
    // reader needs to rebuild files.
    return {
      resultado,
      refazer,
      registrado,
      aConferir: registrado && pedido.estado === 'aprovado' ? (refazer(registrado) ?? '') : null,
      produtoVR: vale && empresa.ok ? produtoDoVale(vale, empresa.dados) : null,
    }
  }, [lendo, config, empresas.data, pedido, linhas, tradutorId, baseLegal])
}

/**
 * Shows the proof in green or as a block, according to bate. The Set drops repeated texts among
 * the people left out and the warnings, because the text itself is the React key and a repeat
 * would clash.
 */
function Conferencia({ bate, prova, bloqueios, destino, avisos, fora }: ArquivoDoTradutor) {
  return (
    <>
      <Aviso gravidade={bate ? 'certo' : 'impede'}>
        <p>{prova}</p>
        {bloqueios.slice(1).map(texto => (
          <p key={texto}>{texto}</p>
        ))}
        {destino && <LinkPreencherAgora destino={destino} />}
      </Aviso>
      <ListaDeAvisos aVista={2}>
        {[...new Set([...fora.map(({ nome, motivo }) => `${nome}: ${motivo}`), ...avisos])].map(texto => (
          <Aviso key={texto}>{texto}</Aviso>
        ))}
      </ListaDeAvisos>
    </>
  )
}

/**
 * The caller spreads the preview here and then passes resultado again, since the one in the
 * preview may be null and this one may not.
 */
interface DoRoteiro {
  pedido: CabecalhoDoPedido
  resultado: ArquivoDoTradutor
  produtoVR: string | null
  registrado?: ArquivoDoPedido | null
}

function Roteiro(props: DoRoteiro) {
  const { empresaNome: empresa, beneficio, totais, formaPagamento, datas } = props.pedido
  const { tradutor, cnpj, homologacao } = props.resultado
  // The named fields come after the totals, so they win over any total of the same name. The
  // registered file name has priority over the preview's, as that is the file the user downloaded;
  // the steps must point to it.
  const passos = roteiroDoTradutor(tradutor, {
    ...totais,
    empresa,
    cnpj,
    beneficio,
    produtoVR: props.produtoVR,
    arquivo: props.registrado?.nome ?? props.resultado.arquivo?.nomeArquivo,
    forma: FORMAS_DE_PAGAMENTO[formaPagamento],
    credito: diaBr(datas?.creditoEfetivo),
  })
  return (
    <>
      <ol className="list-decimal space-y-1 pl-5 break-words text-slate-700">
        {passos.map(passo => (
          <li key={passo}>{passo}</li>
        ))}
      </ol>
      {!homologacao.homologado && (
        <details className="text-slate-700">
          <summary className="cursor-pointer font-medium text-amber-800">
            A confirmar no primeiro pedido ({homologacao.pendencias.length})
          </summary>
          <ul className="mt-1 list-disc space-y-1 pl-5">
            {homologacao.pendencias.map(ponto => (
              <li key={ponto}>{ponto}</li>
            ))}
          </ul>
        </details>
      )}
    </>
  )
}

/**
 * Each texto must start with the person's name plus a separator of two characters, which the slice
 * removes: with 'Ana', 'Ana: férias' is cut at 3 + 2 = 5 and leaves 'férias'. Another separator
 * length would cut the reason in the wrong place. The closing advice is added to every warning
 * that comes back.
 */
const avisoDasDiferencas = (frase: string, diferencas: readonly DiferencaDoCongelamento[], para: string): string[] =>
  avisoDePessoas(
    frase,
    frase,
    diferencas.map(({ nome, texto }) => [nome, texto.slice(nome.length + 2)]),
  ).map(({ texto }) => `${texto} ${para}, reabra o pedido e refaça a conferência antes de enviar.`)

export function EnviarAFornecedora({ tela, linhas }: { tela: PedidoNaTela; linhas: LinhasDoPedido }) {
  const { pedido, ator, ocupado, trabalhar, diferencas, conferido, erro } = tela
  const notify = useToast()
  // Starts with the format of the last registered file, so reopening the screen keeps the earlier
  // choice. With no file yet it is undefined and the choice is left to arquivoDoTradutor.
  const [tradutorId, setTradutorId] = useState(pedido.arquivos?.at(-1)?.tradutor)
  const previa = usePreviaDoArquivo(pedido, linhas, tradutorId)
  // A quem não lê os dados das operadoras, tudo pareceria faltar: só o servidor lhe diz se o arquivo sai.
  const sabeDosDados = leParametrosDoEscritorio(ator)
  // Being null for those without access hides the check, the steps, the product and the return
  // reader at once. The button looks at previa.resultado instead, so it does not vanish with them.
  const resultado = sabeDosDados ? previa?.resultado : null
  const aConferir = previa?.aConferir ?? null
  const { atual: refeito } = useLeitura(aConferir, () => sha256Hex(aConferir ?? ''))
  // Stays false until the hash is ready, so the warning does not flash while it is being computed.
  const dadosMudaram = !!refeito?.valor && refeito.valor !== previa?.registrado?.hash
  const tradutores = tradutoresDoPedido(pedido)
  // An approved order waits for the check against today's records before the file can be
  // generated. If that check failed, the button is released instead of staying locked.
  const conferindo = pedido.estado === 'aprovado' && !conferido && !erro
  // What was bought for each person, by funcionarioId, to compare with what today's records would
  // give.
  const comprados = new Map(linhas.linhas.map(linha => [linha.funcionarioId, valorComprado(linha)]))
  // Two kinds of change matter after freezing. A lower value warns of buying too much: with R$
  // 450,00 in the file and R$ 300,00 today the person is listed, but with R$ 500,00 today they are
  // not. A person without a line counts as zero. Identification changes are listed whatever the
  // value, because there the credit could go astray.
  const mudaram = [
    ...avisoDasDiferencas(
      'Pelas fichas de hoje, receberiam menos do que o arquivo leva (saída, férias ou afastamento lançados depois)',
      diferencas.filter(
        ({ tipo, funcionarioId, paraCentavos }) =>
          tipo !== 'identificacao' && paraCentavos < (comprados.get(funcionarioId) ?? 0),
      ),
      'Para não as comprar a mais',
    ),
    ...avisoDasDiferencas(
      'O arquivo ainda leva o que estas pessoas tinham ao congelar',
      diferencas.filter(({ tipo }) => tipo === 'identificacao'),
      'Para o crédito não se perder',
    ),
  ]

  // The server generates and registers the file; the browser just saves what comes back, without
  // using the preview's content.
  async function gerar() {
    const gerado = await trabalhar('registrar o arquivo', () =>
      beneficioPedidoArquivo({ pedidoId: pedido.id, tradutorId }),
    )
    if (!gerado) return
    const { arquivo, bate, tradutor, totalArquivoCentavos } = gerado
    // A file that does not match is not downloaded, even if it came in the answer. Those who see
    // the check above are sent to it; the others have no such panel, so they get the server's own
    // explanation.
    if (!arquivo || !bate)
      return notify(sabeDosDados ? 'O arquivo não sai: veja o motivo logo acima.' : gerado.prova, 'error')
    baixarArquivo(arquivo)
    notify(`gerou ${arquivo.nomeArquivo} para ${tradutor.nome} (${formatarCentavos(totalArquivoCentavos)})`)
  }

  // The portal steps need everything at once: a matching file, unchanged data and an order still
  // 'aprovado'. Once the order is sent they go away, and a notice warns that uploading again means
  // buying again, while the list of files and the return reader remain.
  return (
    <Cartao>
      <CartaoTitulo>Enviar à fornecedora</CartaoTitulo>
      <div className="flex flex-col gap-3 text-sm">
        {pedido.envio && (
          <Aviso gravidade={pedido.estado === 'aprovado' ? 'atencao' : 'info'}>
            Já enviado em {diaBr(pedido.envio.em)}, com o número {pedido.envio.numeroOperadora}. Subir o arquivo outra
            vez é comprar de novo.
          </Aviso>
        )}
        {pedido.estado === 'aprovado' && mudaram.map(texto => <Aviso key={texto}>{texto}</Aviso>)}
        {tradutores.length > 1 && (
          <CampoForm label="Formato do arquivo" className="max-w-sm">
            <Selecao value={resultado?.tradutor.id ?? tradutorId} aoEscolher={setTradutorId} opcoes={tradutores} />
          </CampoForm>
        )}
        {!previa && <Esqueleto />}
        {previa && !previa.resultado && (
          <Aviso>Não há formato de arquivo para {comPontoFinal(pedido.operadoraNome)}</Aviso>
        )}
        {resultado && <Conferencia {...resultado} />}
        {previa?.resultado && movePedidos(ator) && (
          <Botao
            variante="secundario"
            className="self-start"
            icone={<Download aria-hidden size={16} />}
            disabled={ocupado || conferindo}
            onClick={() => void gerar()}
          >
            Gerar o arquivo
          </Botao>
        )}
        {pedido.arquivos?.map(({ nome, totalCentavos, hash, porNome, em }) => (
          <p key={em} title={`SHA-256 ${hash}`} className="text-xs break-words text-slate-600">
            {nome} · {formatarCentavos(totalCentavos)} · {porNome}, {dataHoraBr(em)}
          </p>
        ))}
        {resultado?.bate && <ProdutoNoPortalVR produto={previa?.produtoVR} />}
        {resultado?.bate && dadosMudaram && <Aviso>Os dados mudaram depois deste arquivo: gere-o de novo.</Aviso>}
        {previa && resultado?.bate && !dadosMudaram && pedido.estado === 'aprovado' && (
          <Roteiro {...previa} pedido={pedido} resultado={resultado} />
        )}
        <EnvioPelaApi tela={tela} />
        {previa && resultado?.tradutor.layout === 'vr' && (
          <LeitorDoRetorno
            pedidoId={pedido.id}
            linhas={linhas.linhas}
            cnpj={resultado.cnpj}
            arquivoEnviado={retorno =>
              arquivoEnviado({ pedido, tradutorId: resultado.tradutor.id, retorno, refazer: previa.refazer })
            }
          />
        )}
      </div>
    </Cartao>
  )
}
