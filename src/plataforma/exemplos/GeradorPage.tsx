/*
 * Fills the current environment with sample data and removes it again. The page owns one busy flag
 * and lends it to both tools through ocupar, so while one works the buttons of the other are
 * disabled. Cleaning takes two steps, a search that lists what was found and a deletion that works
 * from that list. Generating also takes two, a first click that shows a warning and a second that
 * starts.
 */
import { useState } from 'react'
import { segurarAPagina } from '@/data/trabalho/trabalhoEmAndamento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Dito } from '@/data/ui/avisos/Dito'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { Pagina, SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { gerarDadosDeExemplo } from './gerarDadosDeExemplo'
import {
  analisarDadosDeExemplo,
  apagarDadosDeExemplo,
  type GrupoDeLimpeza,
  totalDaLimpeza,
} from './limparDadosDeExemplo'
import { AVISO_ANTES_DE_GERAR, achados, GERADOS, limpezaConcluida, limpezaParada, registros } from './textosDosExemplos'

/**
 * Progress is redrawn when the count is a multiple of this, which avoids a render for each record.
 */
const DE_QUANTO_EM_QUANTO = 10

interface PropsDaFerramenta {
  /** Uma das duas ferramentas está em curso: a outra mexeria nos mesmos registros. */
  ocupado: boolean
  /**
   * Runs the job with the page held and both tools disabled, and settles when the job does.
   */
  ocupar: (trabalho: () => Promise<void>) => Promise<void>
}

/** Enche o ambiente de exemplos para o mostrar, e tira-os antes de a empresa começar a trabalhar. */
export function GeradorPage() {
  const { orgId, orgMeta } = useAuth()
  const [ocupado, setOcupado] = useState(false)
  // Does not catch anything: the flag and the hold are released even when the job throws, but the
  // error goes on to the caller. Both tools therefore handle their own errors inside the job.
  const ocupar = async (trabalho: () => Promise<void>) => {
    const soltar = segurarAPagina()
    setOcupado(true)
    try {
      await trabalho()
    } finally {
      soltar()
      setOcupado(false)
    }
  }
  return (
    <Pagina>
      <TituloDaPagina subtitulo={`Tudo aqui acontece em “${orgMeta?.nome || orgId}”.`} />
      <Limpeza ocupado={ocupado} ocupar={ocupar} />
      <Gerador ocupado={ocupado} ocupar={ocupar} />
    </Pagina>
  )
}

const Situacao = ({ children }: { children: string }) => (
  <Dito className="text-sm break-words text-slate-800">{children}</Dito>
)

function Limpeza({ ocupado, ocupar }: PropsDaFerramenta) {
  const notify = useToast()
  const { orgMeta } = useAuth()
  const [situacao, setSituacao] = useState('')
  const [grupos, setGrupos] = useState<GrupoDeLimpeza[]>([])
  // Worked out from the groups on each render, so clearing the groups also hides the list and the
  // delete button.
  const total = totalDaLimpeza(grupos)

  const analisar = () =>
    ocupar(async () => {
      // Drops the previous result first; if the new search fails, there is no old list left to
      // delete from.
      setGrupos([])
      setSituacao('Analisando as coleções...')
      try {
        const lista = await analisarDadosDeExemplo()
        setGrupos(lista)
        // Counts from lista because total still belongs to the render in which the click happened.
        setSituacao(achados(totalDaLimpeza(lista)))
      } catch (erro) {
        setSituacao(`Erro na análise: ${mensagemDeErro(erro, 'ler as coleções')}`)
      }
    })

  const apagar = () =>
    ocupar(async () => {
      // Kept outside the try so that the failure message can tell how far the deletion got.
      let feitos = 0
      const contar = (quantos: number) => {
        feitos = quantos
        // With 37 records the text changes at 10, 20 and 30; the closing message gives the final
        // count.
        if (feitos % DE_QUANTO_EM_QUANTO === 0) setSituacao(`Apagando... ${feitos}/${total}`)
      }
      try {
        // Deletes exactly the groups that were on screen at the click, and what it returns goes
        // into the closing message.
        const ficaram = await apagarDadosDeExemplo(grupos, contar)
        setSituacao(limpezaConcluida(feitos, ficaram))
        notify('Dados de demonstração removidos!')
      } catch (erro) {
        console.error('[exemplos] a limpeza parou', erro)
        setSituacao(limpezaParada(erro, feitos, total))
        notify('Erro na limpeza — analise novamente para retomar.', 'error')
      }
      // Cleared after success and failure alike. After a partial deletion the list names records
      // that are already gone, so a new search is needed before another attempt.
      setGrupos([])
    })

  return (
    <SecaoDaPagina className="flex flex-col items-start gap-3">
      <h3 className="font-semibold text-slate-900">Limpeza para Produção</h3>
      <p className="max-w-3xl text-sm text-slate-600">
        Acha os registros de exemplo e o que depende deles. Nada se apaga antes de você ver a lista.
      </p>
      <Botao variante="secundario" disabled={ocupado} onClick={analisar}>
        Procurar dados de exemplo
      </Botao>
      {situacao && <Situacao>{situacao}</Situacao>}
      {total > 0 && (
        <>
          <ul className="w-full max-w-3xl divide-y divide-slate-200 rounded-md border border-slate-200 text-sm">
            {grupos.map(({ colecao, rotulo, ids, nomes }) => (
              <li key={colecao} className="flex items-start justify-between gap-4 px-3 py-2">
                <span className="min-w-0">
                  <span className="font-medium text-slate-900">{rotulo}</span>
                  {nomes && <span className="block text-slate-600">{nomes.join(', ')}</span>}
                </span>
                <span className="tabular-nums text-slate-700">{ids.length}</span>
              </li>
            ))}
          </ul>
          {orgMeta?.demonstracao && (
            <Aviso>
              Este ambiente é de demonstração: apagar os exemplos esvazia-o para todos, e leva muitos minutos. Para os
              trazer para o dia de hoje, semeie-o no console, em "Demonstração".
            </Aviso>
          )}
          <Botao variante="perigo" disabled={ocupado} onClick={apagar}>
            Apagar {registros(total)}
          </Botao>
        </>
      )}
    </SecaoDaPagina>
  )
}

function Gerador({ ocupado, ocupar }: PropsDaFerramenta) {
  const notify = useToast()
  const [situacao, setSituacao] = useState('')
  const [armado, setArmado] = useState(false)

  const gerar = () =>
    ocupar(async () => {
      // Disarms before the work begins, so another run needs the warning again, even after an
      // error.
      setArmado(false)
      try {
        // The generator receives the state setter and reports its progress straight into the
        // status line.
        await gerarDadosDeExemplo(setSituacao)
        setSituacao(GERADOS)
        notify('Sistema populado com dados de exemplo!')
      } catch (erro) {
        console.error('[exemplos] não gerei os dados', erro)
        const frase = `Erro ao gerar dados: ${mensagemDeErro(erro, 'gerar os dados de exemplo')}`
        setSituacao(frase)
        notify(frase, 'error')
      }
    })

  return (
    <SecaoDaPagina className="flex flex-col items-start gap-3">
      <h3 className="font-semibold text-slate-900">Gerador de dados de exemplo</h3>
      <p className="max-w-3xl text-sm text-slate-600">
        Um pouco de cada coisa, ligado entre si, para mostrar as telas com dados. Os nomes e os documentos são
        inventados.
      </p>
      {armado && <Aviso papel="alert">{AVISO_ANTES_DE_GERAR}</Aviso>}
      <Botao
        disabled={ocupado}
        onClick={({ detail: toques }) => {
          // detail is the browser's count of clicks in quick succession. The first click has 1 and
          // arms the button; the second of a double click has 2 and is ignored; a later, separate
          // click has 1 again and starts the job. Pressing the button from the keyboard gives 0,
          // so that works too.
          if (!armado) setArmado(true)
          // Um clique duplo passaria pelo aviso sem que ninguém o lesse.
          else if (toques < 2) void gerar()
        }}
      >
        Gerar dados de exemplo
      </Botao>
      {situacao && <Situacao>{situacao}</Situacao>}
    </SecaoDaPagina>
  )
}
