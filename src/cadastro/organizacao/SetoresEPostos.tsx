import { iguais } from '@nuvem/comum/consulta'
import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { AcrescentarNome } from './AcrescentarNome'
import { comOsDeFora, nomeDeSetor, setoresParaGravar } from './listaDeSetores'
import { setoresQueSaoPostos } from './opcoesDeSetor'
import type { PropsDaParte } from './propsDaParte'
import { postosAtivos } from './situacaoDoPosto'
import { useGravarParametros } from './useGravarParametros'

const NENHUM: readonly string[] = []

export function SetoresEPostos({ parametros: { config, carregadoDoBanco, erro }, podeGravar }: PropsDaParte) {
  const notify = useToast()
  const guardados = config.departamentos ?? NENHUM
  const [edicao, setEdicao] = useState<{ aoAbrir: readonly string[]; lista: readonly string[] } | null>(null)
  const { salvando, gravar } = useGravarParametros({ config, carregadoDoBanco })
  const lista = edicao ? comOsDeFora(edicao.lista, edicao.aoAbrir, guardados) : guardados
  const postos = useCollection('postos')
  const repetidos = setoresQueSaoPostos(lista, postosAtivos(postos.data))
  const mudar = (nova: readonly string[]) => setEdicao({ aoAbrir: guardados, lista: nova })

  function acrescentar(nome: string): boolean {
    const [setor] = setoresParaGravar([nome])
    if (!setor) return false
    const repetido = lista.includes(setor)
    if (repetido) notify(`Já existe o setor "${setor}".`, 'error')
    else mudar([setor, ...lista])
    return !repetido
  }

  async function salvarSetores() {
    const gravou = await gravar(
      { departamentos: setoresParaGravar(lista) },
      {
        carregando: 'Os setores ainda estão carregando — nada foi gravado.',
        gravou: 'Setores salvos — já aparecem na ficha do colaborador, junto com os postos.',
        falhou: 'Não consegui salvar os setores — nada mudou. Tente de novo.',
      },
    )
    if (gravou) setEdicao(null)
  }

  return (
    <SecaoDaPagina className="max-w-3xl">
      <CabecalhoDoCartao apoio="Os setores são o administrativo (Base ADM, Reserva…); os postos de serviço vêm sozinhos da tela de Postos. Na ficha, os dois aparecem no campo Departamento / setor / posto.">
        Setores e postos
      </CabecalhoDoCartao>
      {!carregadoDoBanco && !erro && (
        <p role="status" className="animate-esperar py-6 text-center text-sm text-slate-600">
          Carregando os setores…
        </p>
      )}
      {carregadoDoBanco && (
        <>
          <AcrescentarNome
            rotulo="Novo setor"
            maximo={60}
            podeGravar={podeGravar}
            escrever={nomeDeSetor}
            acrescentar={acrescentar}
            className="mb-4"
          />
          {lista.length === 0 && (
            <MensagemVazia message="Nenhum setor ainda. Escreva o primeiro no campo acima: BASE ADM, RESERVA…" />
          )}
          <ul className="mb-4 grid gap-2 sm:grid-cols-2">
            {lista.map((setor, lugar) => (
              <li key={lugar} className="flex items-center gap-1">
                <CampoTexto
                  aria-label={`Setor ${lugar + 1}`}
                  value={setor}
                  maxLength={60}
                  disabled={!podeGravar}
                  aoMudar={texto => mudar(lista.with(lugar, nomeDeSetor(texto)))}
                />
                <BotaoIcone
                  title={`Tirar o setor ${setor}`}
                  disabled={!podeGravar}
                  onClick={() => mudar(lista.toSpliced(lugar, 1))}
                >
                  <Trash2 aria-hidden size={16} />
                </BotaoIcone>
              </li>
            ))}
          </ul>
          {repetidos.length > 0 && (
            <Aviso className="mb-4">
              Já são nomes de postos, e na ficha aparecem só entre eles: {repetidos.join(', ')}.
            </Aviso>
          )}
          <BarraDeSalvar
            rotulo="Salvar setores"
            mudou={!iguais(lista, guardados)}
            salvando={salvando}
            podeGravar={podeGravar}
            aoSalvar={salvarSetores}
            aoDescartar={() => setEdicao(null)}
          />
        </>
      )}
    </SecaoDaPagina>
  )
}
