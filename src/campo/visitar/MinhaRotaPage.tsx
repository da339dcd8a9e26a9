/*
 * Shows the day's routes of the person signed in, starts or resumes one, ties a fleet car to it
 * and swaps the list for the route that is open. A card sets `escolhendo`, `ComoVaiARota` asks how
 * the person will go, a pickup may pass through `NovaVistoria` and return as `recente`, and
 * `comecar` then writes and clears both. While `vistoria` is set it takes the window's place and
 * leaves `escolhendo` alone, so the choice comes back afterwards.
 */
import { Route } from 'lucide-react'
import { useState } from 'react'
import { diaNoFuso } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { estadoDasLeituras, oQueFaltaLer } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { type PosicaoDoAparelho, posicaoAtual } from '@/data/mapa/posicao'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { finalidadeVazia } from '@/frota/regras/vistoria'
import type { TipoDeVistoria, Veiculo } from '@/frota/tipos'
import { NovaVistoria } from '@/frota/vistoriar/NovaVistoria'
import { useCarrosDoTelefone } from '@/frota/vistoriar/useCarrosDoTelefone'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useRegistroAberto } from '@/shell/inicio/useRegistroAberto'
import { CartaoDaRota } from './CartaoDaRota'
import { ComoVaiARota, type RetiradaRecente } from './ComoVaiARota'
import { comecarRota, type EscolhaDoCaminho, vincularCarro } from './comecarRota'
import { fichaDe } from './direitos'
import { FotosPresas } from './FotosPresas'
import { seguirComEste } from './gravarRota'
import { RotaEmAndamento } from './RotaEmAndamento'
import type { RotaDoDia } from './rotasDoDia'
import { SeuDia } from './SeuDia'
import { useRotasDoSupervisor } from './useRotasDoSupervisor'
import { aindaSeFaz } from './visitaEstado'
import { carrosParaARota } from './visitaFrota'

/**
 * The readings depend on the `ficha`, so their hooks live in the inner component and run only when
 * there is one. Without it the person gets an explanation instead of an empty list.
 */
export function MinhaRotaPage() {
  const { ator } = useAuth()
  const ficha = ator ? fichaDe(ator) : ''
  if (ficha) return <RotasDeQuemEntrou ficha={ficha} />
  return (
    <Pagina>
      <TituloDaPagina titulo="Minha rota de visitas" />
      <Vazio
        icone={<Route />}
        titulo="A sua conta não está ligada a uma ficha de funcionário"
        dica="As rotas são de quem está no cadastro de pessoas: peça a um administrador que ligue a sua conta à sua ficha."
      />
    </Pagina>
  )
}

interface VistoriaAberta {
  /**
   * 'Retirada' comes from choosing a car for a route, 'Devolução' from the notice of a car still
   * with the person.
   */
  tipo: TipoDeVistoria
  veiculo: Veiculo
}

function RotasDeQuemEntrou({ ficha }: { ficha: string }) {
  const notify = useToast()
  const { uid, orgId } = useAuth()
  const agora = useAgora()
  // The day follows the clock of `useAgora`, so a page left open past midnight asks for the routes
  // of the new day.
  const { doDia, carregando, erro } = useRotasDoSupervisor(ficha, diaNoFuso(agora))
  // Antes de saber o que já se fez hoje, "Iniciar" começaria a mesma rota outra vez. Sem sinal, vale o que o aparelho tem.
  const abrindo = useTemServidor() ? carregando : carregando && !doDia.length
  const { carros, abrindo: lendoCarros, erro: erroDosCarros, semCopia } = useCarrosDoTelefone()
  // Why the cars cannot be listed, in words. The missing copy is tested before the state of the
  // reading. While there is a sentence here, `RotaEmAndamento` gets null instead of a list, which
  // keeps "not read" apart from "no cars".
  const semCarros = semCopia
    ? 'Sem sinal, e este telefone ainda não abriu os carros da frota.'
    : oQueFaltaLer(estadoDasLeituras({ carregando: lendoCarros, erro: erroDosCarros }))
  // Lidos já aqui: quem perde o sinal antes de começar também tem o checklist de cada posto.
  const modelos = useCollection('checklists')
  const { aberto, abrir, voltar } = useRegistroAberto('rota')
  // The error itself is ignored: the person reads the sentence given as second argument to
  // `gravar`.
  const { gravar, gravando } = useGravacao({ frase: (_, oQueSeFazia) => oQueSeFazia })
  /** A rota que está para começar, ou a que muda de carro. */
  const [escolhendo, setEscolhendo] = useState<RotaDoDia | null>(null)
  const [vistoria, setVistoria] = useState<VistoriaAberta | null>(null)
  // The pickup just registered. It outlives closing the choice window and is cleared only when
  // `comecar` succeeds.
  const [recente, setRecente] = useState<RetiradaRecente | null>(null)
  const [posicao, setPosicao] = useState<PosicaoDoAparelho | null>(null)
  const veiculos = carros.map(({ veiculo }) => veiculo)
  // The empty array makes `flatMap` drop routes not yet started: two routes with one execution
  // between them give a list of one.
  const execucoes = doDia.flatMap(({ execucao }) => execucao ?? [])
  // Being open is not enough: when the execution stops passing `aindaSeFaz`, this becomes
  // undefined and the page returns to the list by itself.
  const naRua = doDia.find(({ execucao }) => execucao?.id === aberto && aindaSeFaz(execucao))

  // Serves both starting a route and changing the car of one under way. The window opens without
  // waiting for the position; until that arrives, `obterGeo` gives null or the reading of an
  // earlier choice.
  function escolherComo(rota: RotaDoDia) {
    setEscolhendo(rota)
    void posicaoAtual().then(setPosicao)
  }

  // With an execution already there, only the car is tied to it; without one, the route is
  // started. `escolhendo` must be set, and it is, because the call comes from a window that exists
  // only while it is.
  async function comecar(escolha: EscolhaDoCaminho) {
    const { rota, execucao } = escolhendo!
    const placa = escolha.carro?.placa
    const feito = execucao
      ? await gravar(async () => {
          await vincularCarro(orgId!, execucao, escolha)
          return placa ? `${placa} vinculado à rota.` : 'Rota sem carro da frota.'
        }, 'O servidor recusou vincular o carro. Atualize a tela e tente de novo.')
      : await gravar(async () => {
          // The id is awaited before `abrir`, so a start that fails opens nothing.
          abrir(await comecarRota(orgId!, rota, escolha))
          return placa
            ? `Rota iniciada com ${placa} — os km dela vão para o uso do carro.`
            : 'Rota iniciada — ao chegar em cada posto, toque em "Iniciar a visita".'
        }, 'Erro ao iniciar a rota.')
    // After a failure the choice and the recent pickup stay, so trying again does not require a
    // second inspection.
    if (!feito) return
    setEscolhendo(null)
    setRecente(null)
  }

  const retirada = vistoria?.tipo === 'Retirada'
  // One window at a time, with the inspection ahead of the choice. Closing the inspection without
  // registering brings the choice back if a route was being chosen.
  const janela = vistoria ? (
    <NovaVistoria
      veiculoInicial={vistoria.veiculo.id}
      tipoInicial={vistoria.tipo}
      conhecidas={[]}
      finalidadeInicial={
        retirada
          ? {
              ...finalidadeVazia('rota'),
              rotaNome: escolhendo?.rota.nome || escolhendo?.execucao?.rotaNome || 'Rota de visita',
              execId: escolhendo?.execucao?.id ?? '',
            }
          : null
      }
      aoFechar={() => setVistoria(null)}
      aoRegistrar={(vistoriaId, { km, fotoPainel, em }) => {
        // This only schedules a render: `retirada` and `vistoria` below keep the values they had
        // when the window was drawn.
        setVistoria(null)
        if (!retirada) return notify('Devolução registrada — a frota já sabe que o carro voltou.')
        // Without a km there is no reading, so the panel is null. The test is against null, so a
        // km of 0 still builds a panel, and a missing photo does not prevent it.
        const painel = km === null ? null : { km, foto: fotoPainel ?? '', em, fonte: 'vistoria' as const, vistoriaId }
        setRecente({ veiculoId: vistoria.veiculo.id, retiradaId: vistoriaId, painel })
        notify('Retirada registrada — o carro está com você. Agora é só começar a rota.')
      }}
    />
  ) : (
    escolhendo && (
      <ComoVaiARota
        rotaNome={escolhendo.rota.nome || 'Rota de visitas'}
        supervisorNome={escolhendo.rota.supervisorNome}
        concluir={escolhendo.execucao ? 'Vincular' : 'Começar a rota'}
        veiculos={veiculos}
        semCarros={semCarros}
        uid={uid ?? ''}
        recente={recente}
        obterGeo={() => posicao}
        salvando={gravando}
        aoRetirar={veiculo => setVistoria({ tipo: 'Retirada', veiculo })}
        aoEscolher={escolha => void comecar(escolha)}
        aoFechar={() => setEscolhendo(null)}
      />
    )
  )

  // The running route replaces the list, yet `janela` is drawn here too, because the car can be
  // changed midway. The `key` gives another execution a fresh component, with no state left from
  // the previous one.
  if (naRua?.execucao)
    return (
      <>
        <RotaEmAndamento
          key={naRua.execucao.id}
          execucao={naRua.execucao}
          rota={naRua.rota}
          veiculos={semCarros ? null : veiculos}
          modelos={modelos.data}
          leituraDosModelos={estadoDasLeituras(modelos)}
          aoVincularCarro={() => escolherComo(naRua)}
          aoVoltar={voltar}
        />
        {janela}
      </>
    )

  // A reading error does not hide routes already loaded; it only holds back "Nenhuma rota para
  // hoje.", which would state as fact a day that could not be read.
  return (
    <Pagina>
      <div className="mx-auto flex w-full max-w-2xl flex-col gap-4">
        <TituloDaPagina titulo="Minha rota de visitas" />
        {carrosParaARota(veiculos, uid ?? '').comigo.map(veiculo => (
          <section key={veiculo.id} className="cartao flex flex-wrap items-center gap-3 border-amber-300 bg-amber-50">
            <div className="min-w-0 flex-1 basis-56">
              <p className="font-medium text-slate-900">
                <span className="sr-only">Atenção: </span>O {veiculo.placa} ainda está com você
              </p>
              <p className="text-sm text-slate-700">
                Terminou a rota? Devolva com o km do painel — a frota confere com o km das rotas.
              </p>
            </div>
            <Botao
              variante="secundario"
              aria-label={`Devolver ${veiculo.placa}`}
              onClick={() => setVistoria({ tipo: 'Devolução', veiculo })}
            >
              Devolver
            </Botao>
          </section>
        ))}
        {execucoes.length > 0 && <SeuDia execucoes={execucoes} agora={agora} />}
        <FotosPresas rotas={doDia} />
        {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as suas rotas')} />}
        {abrindo && <Esqueleto linhas={3} altura="h-24" />}
        {!abrindo && !erro && !doDia.length && (
          <Vazio
            icone={<Route />}
            titulo="Nenhuma rota para hoje."
            dica="A central planeja em Operações → Visitas / Rotas."
          />
        )}
        {!abrindo &&
          doDia.map(da => (
            <CartaoDaRota
              key={da.execucao?.id ?? da.rota.id}
              {...da}
              comecando={gravando && escolhendo?.rota.id === da.rota.id}
              aoIniciar={() => escolherComo(da)}
              aoContinuar={() => {
                // Continuing needs an execution to exist, since its id is both what opens and what
                // this device takes over.
                const { id } = da.execucao!
                abrir(id)
                // Not awaited: the route opens without waiting for this call to finish.
                seguirComEste(id)
              }}
            />
          ))}
      </div>
      {janela}
    </Pagina>
  )
}
