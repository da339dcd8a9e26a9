/*
 * Edits what the official number answers by itself: the menu options, the texts, the opening hours
 * and the holidays. The page reads the stored settings, completes them through `lerAtendimento`
 * and gives the result to the form, which works on a draft until someone saves. The same draft
 * feeds the rehearsal panel at the side, so changes can be tried before they are stored. Saving
 * goes through validation first, then `gravarEdicao`, and then drops the draft.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { TriangleAlert } from 'lucide-react'
import { useMemo } from 'react'
import { DIAS_DA_SEMANA } from '@/data/calendario/textos'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BarraDeSalvar } from '@/data/ui/formulario/BarraDeSalvar'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunhoAoVivo } from '@/data/ui/formulario/useRascunhoAoVivo'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { administraAEmpresaToda } from '@/sessao/permissoes/alcance'
import type { Grupo } from '@/sessao/tipos'
import { nomeDaCasa } from '@/shell/identidade/identidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { JanelaDeEnvio } from '../../conversas/janelas'
import {
  type ConfigDoAtendimentoWa,
  DOCUMENTO_DO_ATENDIMENTO,
  lerAtendimento,
  type OpcaoDoMenu,
  opcoesAtivas,
} from './atendimento'
import { type AvisoAutomatico, avisosAutomaticos, ROTULOS_DO_PUBLICO } from './avisosAutomaticos'
import { CamposDaOpcao } from './CamposDaOpcao'
import { EnsaioDoRobo } from './EnsaioDoRobo'
import { errosDoAtendimento } from './errosDoAtendimento'

/**
 * The position in the list is the day number stored in a time range, so this order must not
 * change. Ids are strings for the selector, which is why the form uses `String(faixa.dia)` on the
 * way in and `Number(dia)` on the way out; the row title indexes this array directly.
 */
const DIAS = DIAS_DA_SEMANA.map((nome, dia) => ({ id: String(dia), nome: comInicialMaiuscula(nome) }))

/**
 * Drives the block of text boxes: adding a pair adds a field. `keyof` makes the compiler reject a
 * misspelt name, but it also admits settings that are not text, hence the `String(...)` around the
 * value in the form.
 */
const TEXTOS: readonly [campo: keyof ConfigDoAtendimentoWa, rotulo: string][] = [
  ['saudacao', 'Saudação'],
  ['chamadaMenu', 'Chamada do menu'],
  ['naoEntendi', 'Quando não entende'],
  ['transferindo', 'Ao chamar alguém'],
  ['foraDeHorario', 'Fora do horário'],
  ['confirmacaoSaida', 'A quem pede para sair'],
]

/**
 * The id is generated at once because the title error of an option is looked up as `titulo:` plus
 * this id, and it has to stay with the option when others are added or removed. A new option
 * starts active with an empty title and no sector chosen.
 */
const novaOpcao = (): OpcaoDoMenu => ({
  id: novoId(8),
  titulo: '',
  sinonimos: [],
  destino: 'setor',
  setorId: null,
  ativa: true,
})

/**
 * Time ranges and holidays are stored without ids, but the repeatable list gets rows that have
 * one, so the position serves: the second row is `'1'`. The ids are stripped again in each
 * `mudar`, including the random one given to a new row, which therefore takes its position as id
 * on the next render. Range errors are looked up as `faixa:` plus this id, so they follow the
 * position too.
 */
const comIds = <T extends object>(lista: readonly T[]) => lista.map((item, i) => ({ ...item, id: String(i) }))

/**
 * Purely informative: the checkbox is fixed as unticked and disabled, and nothing here touches the
 * draft. An audience without a label shows its raw value.
 */
const AvisoEmBreve = ({ aviso }: { aviso: AvisoAutomatico }) => (
  <li className="flex items-start gap-3 py-2.5">
    <input
      type="checkbox"
      disabled
      readOnly
      checked={false}
      aria-label={`${aviso.titulo} — em breve`}
      className="mt-1"
    />
    <div className="min-w-0 text-sm">
      <p className="flex flex-wrap items-center gap-2 font-medium text-slate-900">
        {aviso.titulo}
        <Selo>{ROTULOS_DO_PUBLICO[aviso.publico] ?? aviso.publico}</Selo>
        <Selo tom="aCaminho">Em breve</Selo>
        {aviso.furaSilencio && <Selo tom="atencao">urgente · fura o silêncio</Selo>}
      </p>
      <p className="text-slate-600">{aviso.explicacao}</p>
      {aviso.cuidado && (
        <p className="flex items-start gap-1.5 text-amber-800">
          <TriangleAlert aria-hidden size={15} className="mt-0.5 shrink-0" /> {aviso.cuidado}
        </p>
      )}
    </div>
  </li>
)

/**
 * Holds the editing session. `form` is the draft that the fields and the rehearsal read, and
 * `mudar` receives just the settings that changed. Lists are replaced whole, so a change to one
 * row arrives as a new array. People without permission can still read the form, since the
 * fieldset is disabled rather than hidden.
 */
function FormularioDoAtendimento({ salvo }: { salvo: ConfigDoAtendimentoWa }) {
  const { gravar, gravando } = useGravacao()
  // `aoAbrir` is kept apart from `form` because saving needs both: the state the edit started from
  // and the state it reached.
  const { form, aoAbrir, alterado, mudar, descartar } = useRascunhoAoVivo(salvo)
  // Checked against the draft, not the saved settings. The keys say where each message goes:
  // `opcoes` above the menu, `titulo:` plus an id on an option, and `faixa:` plus an id on a time
  // range.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoAtendimento(form))
  const grupos = useCollection<Grupo>('grupos')
  const podeMudar = administraAEmpresaToda(useAuth().ator)
  const { opcoes, expediente, feriados } = form
  const ativas = opcoesAtivas(opcoes)
  // Shows the number a contact would type. It is the position among the active options, so with
  // the second of three switched off the titles read 1, — and 2. `indexOf` compares by identity,
  // so `ativas` must hold the same objects as `opcoes`; copies would all show 0. An option with
  // `ativa` undefined is not treated as off.
  const numeroDa = (opcao: OpcaoDoMenu) => (opcao.ativa === false ? '—' : ativas.indexOf(opcao) + 1)

  async function salvar() {
    // A new holiday row begins with an empty date, and rows left that way are dropped here. This
    // happens on a copy, so the draft keeps its blank row if the write fails.
    const agora = { ...form, feriados: feriados.filter(Boolean) }
    await gravarEdicao('config', DOCUMENTO_DO_ATENDIMENTO, aoAbrir, agora, {
      criar: true,
      // The stored document may be partial, so it goes through the same reader as the page does,
      // giving it the shape of the two versions it accompanies.
      ler: (guardado: Partial<ConfigDoAtendimentoWa>) => lerAtendimento(guardado),
    })
    // Must come after the awaited write: if that rejects, this line is not reached and what the
    // person typed is still in the draft.
    descartar()
    return 'Atendimento automático salvo.'
  }

  return (
    <div className="grid items-start gap-4 xl:grid-cols-[minmax(0,1fr)_26rem]">
      <SecaoDaPagina>
        {!podeMudar && (
          <Aviso gravidade="info">
            O número atende os clientes de todas as empresas: só muda estas respostas quem administra a empresa toda.
          </Aviso>
        )}
        <fieldset disabled={gravando || !podeMudar} className="mb-4 flex min-w-0 flex-col gap-6">
          <LinhaDeMarcar
            checked={form.ativa}
            aoMudar={ativa => mudar({ ativa })}
            detalhe="Desligado, as mensagens esperam alguém da equipe. SAIR e VOLTAR valem sempre."
          >
            Atendimento automático ligado
          </LinhaDeMarcar>
          <section>
            <CabecalhoDoCartao apoio="O contato responde com o número, ou escreve uma das palavras-chave.">
              Opções do menu
            </CabecalhoDoCartao>
            {erros.opcoes && <Aviso gravidade="impede">{erros.opcoes}</Aviso>}
            <ListaRepetivel
              itens={opcoes}
              mudar={novas => mudar({ opcoes: novas })}
              novo={novaOpcao}
              rotuloDeAdicionar="Acrescentar opção"
              vazio="Sem opções, o robô não entende nenhuma resposta."
              titulo={opcao => `${numeroDa(opcao)} · ${opcao.titulo || 'Nova opção'}`}
              campos={(opcao, mudarOpcao) => (
                <CamposDaOpcao
                  opcao={opcao}
                  grupos={grupos.data}
                  erro={erros[`titulo:${opcao.id}`]}
                  mudar={mudarOpcao}
                />
              )}
            />
          </section>
          <section className="flex flex-col gap-4">
            <CabecalhoDoCartao apoio="*Entre asteriscos* sai em negrito, e _entre sublinhados_, em itálico.">
              Textos
            </CabecalhoDoCartao>
            {TEXTOS.map(([campo, rotulo]) => (
              <CampoForm key={campo} label={rotulo}>
                <CaixaDeTexto rows={2} value={String(form[campo])} aoMudar={texto => mudar({ [campo]: texto })} />
              </CampoForm>
            ))}
          </section>
          <section>
            <CabecalhoDoCartao apoio="Sem nenhum horário, está sempre aberto. Um horário que passa da meia-noite vale no próprio dia.">
              Expediente
            </CabecalhoDoCartao>
            <ListaRepetivel
              itens={comIds(expediente)}
              mudar={faixas => mudar({ expediente: faixas.map(({ id: _, ...faixa }) => faixa) })}
              novo={() => ({ id: novoId(8), dia: 1, de: '08:00', ate: '18:00' })}
              rotuloDeAdicionar="Acrescentar horário"
              vazio="Sempre aberto."
              minimo="8rem"
              titulo={({ dia }) => DIAS[dia]?.nome ?? ''}
              campos={(faixa, mudarFaixa) => (
                <>
                  <CampoForm label="Dia">
                    <Selecao
                      opcoes={DIAS}
                      value={String(faixa.dia)}
                      aoEscolher={dia => mudarFaixa({ dia: Number(dia) })}
                    />
                  </CampoForm>
                  <CampoForm label="Abre" error={erros[`faixa:${faixa.id}`]}>
                    <CampoHora value={faixa.de} aoMudar={de => mudarFaixa({ de })} />
                  </CampoForm>
                  <CampoForm label="Fecha">
                    <CampoHora value={faixa.ate} aoMudar={ate => mudarFaixa({ ate })} />
                  </CampoForm>
                </>
              )}
            />
          </section>
          <section>
            <CabecalhoDoCartao apoio="Nestes dias ninguém atende.">Feriados</CabecalhoDoCartao>
            <ListaRepetivel
              itens={comIds(feriados.map(dia => ({ dia })))}
              mudar={dias => mudar({ feriados: dias.map(({ dia }) => dia) })}
              novo={() => ({ id: novoId(8), dia: '' })}
              rotuloDeAdicionar="Acrescentar feriado"
              vazio="Nenhum."
              titulo={(_, posicao) => `Feriado ${posicao}`}
              campos={({ dia }, mudarDia) => (
                <CampoForm label="Dia">
                  <CampoData value={dia} aoMudar={novo => mudarDia({ dia: novo })} />
                </CampoForm>
              )}
            />
          </section>
          <section>
            <CabecalhoDoCartao
              apoio={`Quando existirem, sairão entre ${JanelaDeEnvio.transacional!.abre}h e ${JanelaDeEnvio.transacional!.fecha}h.`}
            >
              Avisos automáticos
            </CabecalhoDoCartao>
            <ul className="divide-y divide-slate-100">
              {avisosAutomaticos.map(aviso => (
                <AvisoEmBreve key={aviso.tipo} aviso={aviso} />
              ))}
            </ul>
          </section>
        </fieldset>
        <BarraDeSalvar
          rotulo="Salvar"
          salvando={gravando}
          mudou={alterado}
          podeGravar={podeMudar}
          aoSalvar={() => cobrarErros() || gravar(salvar, 'salvar o atendimento')}
          aoDescartar={descartar}
        />
      </SecaoDaPagina>
      <EnsaioDoRobo config={form} />
    </div>
  )
}

/**
 * Waits for two things before mounting the form: the settings and the visual identity, whose name
 * goes into `lerAtendimento`. An identity that failed to load also ends the wait, so that failure
 * does not block editing. A failed settings read does: the error appears and the form is withheld,
 * which avoids editing on top of settings that were not read.
 */
export function AtendimentoWaPage() {
  const { orgMeta } = useAuth()
  const { data, carregando, erro } = useDoc<ConfigDoAtendimentoWa & { id: string }>('config', DOCUMENTO_DO_ATENDIMENTO)
  const identidade = useIdentidadeVisual()
  const nome = nomeDaCasa(identidade, orgMeta?.nome)
  // Memoised so that the form receives the same object across renders until the data or the name
  // changes; otherwise each render would hand the draft a new `salvo`.
  const salvo = useMemo(() => lerAtendimento(data, nome), [data, nome])
  return (
    <Pagina>
      <TituloDaPagina subtitulo="O que o número oficial responde sozinho, antes de alguém da equipe assumir." />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler o atendimento')} />}
      {carregando || !(identidade.carregado || identidade.erroAoLer) ? (
        <Esqueleto linhas={8} altura="h-10" />
      ) : (
        !erro && <FormularioDoAtendimento salvo={salvo} />
      )}
    </Pagina>
  )
}
