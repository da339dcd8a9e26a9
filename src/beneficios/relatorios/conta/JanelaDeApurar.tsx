/*
 * Previews the settlement of one month and company, and records it on request. The same server
 * function does both, told apart by the gravar flag: each change of month, company, page or search
 * runs a new preview, while saving also redoes the following months the server names. The preview
 * doubles as the gate for saving, since the button needs one that came back without a refusal.
 * Reason and typed name live outside the query, so typing in those fields doesn't trigger a
 * calculation.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { useLeitura } from '@/data/leituras/useLeitura'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { Janela } from '@/data/ui/janelas/Janela'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { rotuloDaCompetencia, valorComSinal } from '../../contaCorrente/textos'
import { avisoSe, somar } from '../catalogo/pecas'
import { ContasDoMes } from './pecas'

/**
 * The type argument is a type-only import: it gives the call the server function's signature
 * without bringing its code into the client.
 */
const apurar = noServidor<typeof import('../../contaCorrente/servidor/beneficioApurar.funcao')>('beneficioApurar')

/**
 * Derived from the server function, so a change in its result shows up here as a type error.
 */
type Previa = Awaited<ReturnType<typeof apurar>>

export interface MesAApurar {
  competencia: Mes
  /** Vazia: a primeira. */
  empresaId: string
}

/**
 * Each notice is spread in as a list, so one that doesn't apply adds nothing. The texts also serve
 * as React keys in the preview and must stay distinct.
 */
const avisosDe = ({ totais, semFicha, semLinhas, naoPagam }: Previa) => [
  ...avisoSe(totais.semPonto, `${totais.semPonto} pessoa(s) sem ponto no mês: ficam sem diferença.`),
  ...avisoSe(semFicha.length, `Sem ficha, ficaram de fora: ${semFicha.join(', ')}.`),
  ...avisoSe(semLinhas.length, `Pedidos cujas linhas não foram lidas: ${semLinhas.join(', ')}.`),
  ...avisoSe(naoPagam.length, `${naoPagam.length} pedido(s) do mês ainda não aprovado(s) não contam como comprados.`),
]

/**
 * A refusal is shown together with the figures, not in their place, so the reader can still see
 * what was calculated. The totals come ready from the server; just the amount beside each name is
 * added up here, across that person's accounts.
 */
const PreviaDaApuracao = ({ previa }: { previa: Previa }) => (
  <>
    <Indicadores
      itens={[
        { rotulo: 'Pessoas', valor: previa.totais.pessoas },
        { rotulo: 'Comprado', valor: formatarCentavos(previa.totais.previstoCentavos) },
        { rotulo: 'Realizado', valor: formatarCentavos(previa.totais.realizadoCentavos) },
        { rotulo: 'Diferença', valor: valorComSinal(previa.totais.diferencaCentavos) },
      ]}
    />
    {previa.recusa && <Aviso gravidade="impede">{previa.recusa}</Aviso>}
    {avisosDe(previa).map(aviso => (
      <Aviso key={aviso}>{aviso}</Aviso>
    ))}
    <div className="divide-y divide-slate-100">
      {previa.pessoas.map(pessoa => (
        <details key={pessoa.funcionarioId} className="py-2">
          <summary className="cursor-pointer text-sm text-slate-900">
            {pessoa.nome}
            <span className="float-right tabular-nums">
              {valorComSinal(somar(Object.values(pessoa.contas), 'diferencaCentavos'))}
            </span>
          </summary>
          <div className="mt-2 pl-4">
            <ContasDoMes mes={pessoa} />
          </div>
        </details>
      ))}
    </div>
  </>
)

export function JanelaDeApurar({ inicial, aoFechar }: { inicial: MesAApurar; aoFechar: () => void }) {
  const { empresasVisiveis } = useEmpresa()
  // The page counts from zero: page 2 of 3 is shown as "3 de 3", and the next button is disabled
  // because 2 + 1 reaches 3. Going back is disabled at zero.
  const [pedida, setConsulta] = useState({ ...inicial, pagina: 0, busca: '' })
  // Quem abre a janela antes de chegarem as empresas também a vê escolhida.
  const consulta = { ...pedida, empresaId: pedida.empresaId || (empresasVisiveis[0]?.id ?? '') }
  const [motivo, setMotivo] = useState('')
  // The text being typed; it becomes the search in the query on Enter.
  const [nome, setNome] = useState('')
  const { gravar, gravando } = useGravacao()
  const { competencia, empresaId, pagina, busca } = consulta
  // The serialised query is the key of the reading, so a change in any of its fields asks the
  // server again. This is also how the preview repeats once the first company fills the empty id.
  const { atual } = useLeitura(JSON.stringify(consulta), () => apurar({ ...consulta, gravar: false }))
  const previa = atual?.valor
  // The page reset comes before the change, so a change may override it: from page 3, a new search
  // goes to page 0, while asking for page 4 goes to 4. Starting from the resolved query also fixes
  // the default company in the state from then on.
  const mudar = (mudanca: Partial<typeof consulta>) => setConsulta({ ...consulta, pagina: 0, ...mudanca })

  // Failures leave by exception, for gravar to handle, and the returned text is the success
  // message. Page and search aren't sent, as they just shape the preview.
  async function gravarAApuracao() {
    const { recusa, totais, seguintes } = await apurar({ competencia, empresaId, motivo, gravar: true })
    if (recusa) throw new Error(recusa)
    const mes = rotuloDaCompetencia(competencia)
    // One at a time and in the order given, because each month carries the balance of the one
    // before; running them in parallel could start from an old balance. If one is refused, the
    // loop stops and the months already recorded stay so, which is why the message names both the
    // settled month and the pending one.
    for (const seguinte of seguintes) {
      const refeita = await apurar({ competencia: seguinte, empresaId, motivo: `com ${mes}`, gravar: true })
      if (refeita.recusa)
        throw new Error(
          `${mes} está apurado, mas ${rotuloDaCompetencia(seguinte)} ficou por refazer: ${refeita.recusa}`,
        )
    }
    const refeitos = seguintes.length ? ` Refeito também: ${seguintes.map(rotuloDaCompetencia).join(', ')}.` : ''
    return `${mes} apurado: ${totais.pessoas} pessoa(s). O saldo entra no próximo pedido de cada uma.${refeitos}`
  }

  // The month field runs from 13 months back to last month: in 2026-12 it offers 2025-11 to
  // 2026-11. The current month is left out because it hasn't ended.
  return (
    <Janela
      open
      size="lg"
      title="Apurar um mês"
      subtitulo="Compara o que os pedidos compraram com os dias que cada pessoa trabalhou."
      aoFechar={aoFechar}
      principal={{
        rotulo: 'Gravar a apuração',
        fazendo: 'Gravando…',
        gravando,
        disabled: !previa || !!previa.recusa,
        // Closes the window after a successful save alone; after a failure it stays open with the
        // choices and the reason intact.
        aoClicar: async () => (await gravar(gravarAApuracao, 'gravar a apuração')) && aoFechar(),
      }}
    >
      <div className="flex flex-col gap-3">
        <div data-sem-aviso className="grid gap-3 sm:grid-cols-[8rem_1fr_1fr]">
          <CampoForm label="Mês">
            <CampoMes
              de={mesAnterior(hoje().slice(0, 7), 13)}
              ate={mesAnterior(hoje().slice(0, 7))}
              valor={competencia}
              aoMudar={competencia => mudar({ competencia })}
            />
          </CampoForm>
          <CampoForm label="Empresa">
            <Selecao value={empresaId} aoEscolher={empresaId => mudar({ empresaId })} opcoes={empresasVisiveis} />
          </CampoForm>
          <CampoForm label="Motivo (se está refazendo)">
            <CampoTexto value={motivo} maxLength={1_000} aoMudar={setMotivo} />
          </CampoForm>
        </div>
        {/* Só no Enter: cada consulta refaz a apuração inteira no servidor. */}
        <div data-sem-aviso>
          <CampoTexto
            aria-label="Buscar pessoa"
            placeholder="Buscar pessoa (Enter)"
            enterKeyHint="search"
            maxLength={200}
            value={nome}
            onChange={({ target: { value } }) => {
              setNome(value)
              // Emptying the field drops an active search at once, without Enter. With no search
              // active there is nothing to undo, so no new preview is asked for.
              if (busca && !value) mudar({ busca: '' })
            }}
            onKeyDown={evento => {
              if (evento.key !== 'Enter') return
              evento.preventDefault()
              // Moves the typed text into the query and, through mudar, back to the first page,
              // since the old page may not exist in the new result.
              mudar({ busca: nome })
            }}
          />
        </div>
        {!atual && <Esqueleto linhas={5} altura="h-12" />}
        {atual?.erro && <ErroComTentar mensagem={mensagemDeErro(atual.erro, 'apurar o mês')} />}
        {previa && <PreviaDaApuracao previa={previa} />}
        {busca && previa?.paginas === 0 && <p className="text-sm text-slate-600">Ninguém com este nome no mês.</p>}
        {previa && previa.paginas > 1 && (
          <div className="flex items-center justify-end gap-3 text-sm text-slate-600 tabular-nums">
            <Botao variante="escritorio" disabled={!pagina} onClick={() => mudar({ pagina: pagina - 1 })}>
              Anteriores
            </Botao>
            {pagina + 1} de {previa.paginas}
            <Botao
              variante="escritorio"
              disabled={pagina + 1 >= previa.paginas}
              onClick={() => mudar({ pagina: pagina + 1 })}
            >
              Próximas
            </Botao>
          </div>
        )}
      </div>
    </Janela>
  )
}
