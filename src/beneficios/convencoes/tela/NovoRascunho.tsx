/*
 * Creates a draft policy in one of three ways: from a convention in the table, from a PDF, or
 * blank. Each way builds a result and hands it to criar, which applies it and tells the parent the
 * new id so it can open the draft. Reading a PDF is slow, so that path takes the list of policies
 * from a ref refreshed after each render rather than from the moment of the click.
 */
import { useEffect, useRef, useState } from 'react'
import { useConvencoes } from '@/cadastro/parametros/useConvencoes'
import { CampoDeEscolha } from '@/convencoes/sindicatos/pecas'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import type { Resultado } from '../lista'
import { comORascunho, criarDaTabela, rascunhoDoPdf, rascunhoEmBranco } from '../rascunhos'
import { periodoDa } from '../textos'
import { motivoDaFalha, type TelaDasConvencoes } from './useConvencoesDoBeneficio'

/**
 * Both modules are loaded on demand and in parallel, so the PDF reader costs nothing until someone
 * picks a file.
 */
async function lerOPdf(arquivo: File) {
  const [{ linhasDoArquivoPdf }, { lerConvencaoDoPdf }] = await Promise.all([
    import('@/data/pdf/leitor'),
    import('../pdf/convencaoImportada'),
  ])
  return lerConvencaoDoPdf(await linhasDoArquivoPdf(arquivo))
}

export function NovoRascunho({ tela, aoCriar }: { tela: TelaDasConvencoes; aoCriar: (id: string) => void }) {
  const { politicas, quem, gravando } = tela
  const { convencoes, erro } = useConvencoes()
  const notify = useToast()
  const seletor = useRef<HTMLInputElement>(null)
  const [escolhida, setEscolhida] = useState('')
  const [lendo, setLendo] = useState(false)
  const registro = convencoes.find(({ id }) => id === escolhida)
  // Disables all three buttons during a reading or a save, so a second draft cannot be started
  // from them halfway through the first.
  const ocupado = gravando || lendo
  // Ler um PDF demora: o rascunho entra na lista como ela está no fim da leitura.
  const agora = useRef(tela)
  // Has no dependency list on purpose: it must run after every render for the ref to hold the
  // latest tela.
  useEffect(() => {
    agora.current = tela
  })

  async function criar(resultado: Resultado, feito = 'Rascunho criado — confira e ative.') {
    // The result is applied even when it is a refusal, and only success goes on. Past this line
    // idNovo is expected to exist; on failure the chosen convention stays selected.
    if (!(await agora.current.aplicar(resultado, feito)) || !resultado.ok) return
    setEscolhida('')
    aoCriar(resultado.idNovo!)
  }

  async function criarDoPdf([arquivo]: [File, ...File[]]) {
    setLendo(true)
    try {
      const lido = await lerOPdf(arquivo)
      // Shadows the outer politicas, which was captured before the reading. A policy added to the
      // list meanwhile would be missing from that older one.
      const { politicas } = agora.current
      const rascunho = rascunhoDoPdf({ lido, arquivo: arquivo.name, politicas, quem: quem() })
      await criar(comORascunho(politicas, rascunho), 'PDF lido — o rascunho abriu para você conferir.')
    } catch (falha) {
      const motivo = motivoDaFalha(falha, 'formato não reconhecido')
      notify(`Não consegui ler o PDF: ${motivo}. Crie o rascunho pela tabela ou à mão.`, 'error')
    } finally {
      // Runs on success and on failure alike; without it a failed reading would leave the buttons
      // disabled.
      setLendo(false)
    }
  }

  return (
    <Cartao className="flex flex-wrap items-end gap-2">
      <div className="min-w-0 flex-1 basis-72">
        <CampoDeEscolha
          longa
          label="Convenção da tabela"
          nenhuma="Escolha…"
          hint={erro ?? undefined}
          valor={escolhida}
          opcoes={convencoes.map(({ id, nome, vigenteDe, vigenteAte = null }) => ({
            id,
            nome: `${nome}, ${periodoDa({ vigenteDe, vigenteAte })}`,
          }))}
          aoMudar={setEscolhida}
        />
      </div>
      <Botao
        disabled={ocupado || !registro}
        onClick={() => registro && criar(criarDaTabela({ registro, politicas, quem: quem() }))}
      >
        Criar rascunho
      </Botao>
      <Botao variante="secundario" disabled={ocupado} onClick={() => seletor.current?.click()}>
        {lendo ? 'Lendo o PDF…' : 'Ler um PDF'}
      </Botao>
      <Botao
        variante="secundario"
        disabled={ocupado}
        onClick={() => criar(comORascunho(politicas, rascunhoEmBranco({ politicas, quem: quem() })))}
      >
        Rascunho em branco
      </Botao>
      <SeletorDeArquivo ref={seletor} accept="application/pdf" aria-label="PDF da convenção" aoEscolher={criarDoPdf} />
    </Cartao>
  )
}
