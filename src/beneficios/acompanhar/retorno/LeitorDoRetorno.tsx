/*
 * Lets the user pick the file the operator's portal gives back and shows what was refused, whose
 * refusal it is and what to do about it. The chosen file goes through abrirArquivoDeRetorno, then
 * the arquivoEnviado prop supplies the text that had been sent, and both land in one state that
 * Leitura renders. Leitura joins refusals to people while rendering, so a change in linhas is
 * matched without reading the file again. A recognised return is also recorded in the trail.
 */
import { Upload } from 'lucide-react'
import { useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { diaBr } from '@/data/calendario/textos'
import { formatarCnpj } from '@/data/texto/documento'
import { registrarAcaoNaTrilha } from '@/data/trilha/registrar'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { usuarioAtual } from '@/sessao/atual'
import { PEDIDOS } from '../../pedidos/blocos'
import type { LinhaDoPedido } from '../../pedidos/tipos'
import { rotulosDasRecusas } from './catalogoDeRecusasDaVr'
import {
  abrirArquivoDeRetorno,
  cnpjDoRetornoBate,
  ligarRecusasAsPessoas,
  mascararCpf,
  type RetornoDaVr,
  resumoDoRetorno,
} from './retornoDaVr'

interface Props {
  pedidoId: string
  linhas: readonly LinhaDoPedido[]
  cnpj: string
  arquivoEnviado: (retorno: RetornoDaVr) => Promise<string | null>
}

/**
 * All fields are optional: the state starts empty, and a failed read brings nothing but mensagem.
 */
interface Lido extends Awaited<ReturnType<typeof abrirArquivoDeRetorno>> {
  enviado?: string | null
}

/**
 * Only a proven mismatch counts as another company's return: cnpjDoRetornoBate gives null when the
 * two CNPJs can't be compared, and then the lines are still matched. On a mismatch enviado is
 * withheld, which leaves just the match by CPF.
 */
function Leitura({ retorno, linhas, cnpj, enviado }: Pick<Props, 'linhas' | 'cnpj'> & Lido & { retorno: RetornoDaVr }) {
  const { recusas, naoEntendidas } = retorno
  // As linhas que o retorno de outra empresa aponta não são as deste arquivo.
  const deOutra = cnpjDoRetornoBate(retorno, cnpj) === false
  return (
    <>
      {deOutra && (
        <Aviso gravidade="impede">
          Este retorno é do CNPJ {formatarCnpj(retorno.cnpj)}, e o pedido é do {formatarCnpj(cnpj)}. Confira se escolheu
          o arquivo certo.
        </Aviso>
      )}
      {naoEntendidas.length > 0 && (
        <Aviso>
          {naoEntendidas.length} linha(s) do retorno não foram entendidas (a primeira é a {naoEntendidas[0]}):
          confira-as no portal.
        </Aviso>
      )}
      {!deOutra && !recusas.length && !naoEntendidas.length && <Aviso gravidade="certo">Nenhuma recusa.</Aviso>}
      <ListaDeAvisos aVista={10}>
        {ligarRecusasAsPessoas(retorno, linhas, deOutra ? null : enviado).map(recusa => {
          // A CPF cited in the refusal wins over the person found on the sent line.
          const pessoa = recusa.pessoa ?? recusa.naLinhaDoArquivo?.pessoa
          return (
            <Aviso key={recusa.linhaDoRetorno} gravidade="impede">
              <p className="font-semibold">
                {rotulosDasRecusas[recusa.tipo]}
                {pessoa && ` — ${pessoa.nome} (CPF ${mascararCpf(pessoa.cpf)})`}
              </p>
              <p>
                {recusa.explicacao} {recusa.oQueFazer}
              </p>
              <p className="mt-1 font-mono text-xs">
                {recusa.texto}
                {!!recusa.sequencial && ` · linha ${recusa.sequencial} do arquivo`}
              </p>
            </Aviso>
          )
        })}
      </ListaDeAvisos>
    </>
  )
}

export function LeitorDoRetorno(props: Props) {
  const seletor = useRef<HTMLInputElement>(null)
  const [{ retorno, nome, mensagem, enviado }, setLido] = useState<Lido>({})

  async function ler(arquivo: File) {
    const lido = await abrirArquivoDeRetorno(arquivo)
    // A failure to obtain the sent text becomes null instead of stopping the read: the refusals
    // still show, and those that cite a CPF can still find their person.
    const enviado = lido.retorno && (await props.arquivoEnviado(lido.retorno).catch(() => null))
    // The order of the spreads matters: the old mensagem is cleared before lido can bring a new
    // one. A file too big or unreadable has no retorno key, so the earlier return stays on screen
    // below the message, while retorno: null removes it.
    setLido(antes => ({ ...antes, mensagem: undefined, ...lido, ...(lido.retorno && { enviado }) }))
    if (!lido.retorno) return
    const resumo = `${usuarioAtual()?.nome}: ${resumoDoRetorno(lido.retorno)}`
    registrarAcaoNaTrilha({ colecao: PEDIDOS, docId: props.pedidoId, alvo: `Pedido ${props.pedidoId}`, resumo })
  }

  return (
    <section className="flex flex-col gap-2 border-t border-slate-200 pt-3">
      <SeletorDeArquivo ref={seletor} aria-label="Retorno da VR" aoEscolher={([arquivo]) => void ler(arquivo)} />
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <Botao variante="secundario" icone={<Upload aria-hidden size={16} />} onClick={() => seletor.current?.click()}>
          Ler o retorno da VR
        </Botao>
        <p className="min-w-0 text-xs break-words text-slate-600">
          {retorno
            ? [nome, diaBr(retorno.data), retorno.hora].filter(Boolean).join(' · ')
            : 'O arquivo que o portal devolve diz quem foi recusado, e por quê.'}
        </p>
      </div>
      {mensagem && (
        <Aviso gravidade="impede" papel="alert">
          {mensagem}
        </Aviso>
      )}
      {retorno && <Leitura {...props} retorno={retorno} enviado={enviado} />}
    </section>
  )
}
