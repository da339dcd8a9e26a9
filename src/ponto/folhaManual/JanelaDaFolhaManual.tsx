/*
 * Window that prepares timesheets to be filled in by hand, for printing or for the portal. The
 * chosen period drives a read of the data the sheets need; that result, the staff registry, the
 * group and the unticked people meet in one memo, lote, which supplies the sheets, the warnings
 * and the list of people. Printing and publishing both start from lote.folhas, so they follow the
 * same selection. Opened for a single person, the window drops the group fields and the tick list.
 */
import { useMemo, useState } from 'react'
import { publica } from '@/comunicacao/publicados/regrasDeGravacao'
import type { Periodo } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { alternarNoConjunto } from '@/data/empresa/alternar'
import { abrirPapel } from '@/data/papel/abrir'
import { BotaoDeImprimir } from '@/data/papel/BotaoDeImprimir'
import { pluralizar } from '@/data/texto/basico'
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import { useTrabalhoLongo } from '@/data/trabalho/useTrabalhoLongo'
import { AlertaRecolhivel } from '@/data/ui/avisos/AlertaRecolhivel'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Janela } from '@/data/ui/janelas/Janela'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { seNaoTemPosto } from '@/escalas/jornada/semPosto'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { CamposDoGrupo } from '../lotes/campos'
import { pessoasDoGrupo, recorteDoGrupo, TODOS } from '../lotes/grupo'
import { useCadastroDoPonto } from '../lotes/useCadastroDoPonto'
import { Conferencia, useConferencia } from '../lotes/useConferencia'
import { CamposDoPeriodoDaFolha } from './CamposDoPeriodoDaFolha'
import { lerDadosDasFolhas } from './lerDadosDasFolhas'
import { type AvisoDaFolha, montarFolhasManuais } from './montarFolhas'
import { papeisDaFolhaManual } from './papelDaFolhaManual'
import { conferirPeriodoDaFolha, periodoDaCompetencia } from './periodo'
import { publicarFolhas } from './publicarFolhas'
import { pessoasDaFolhaManual, resumoDosDeFora } from './quemTemFolha'

/**
 * One person may have several warnings, so the key joins the id and the text. The panel starts
 * open with up to three warnings and folded from the fourth on.
 */
const Avisos = ({ avisos }: { avisos: readonly AvisoDaFolha[] }) =>
  avisos.length > 0 && (
    <AlertaRecolhivel titulo={pluralizar(avisos.length, 'aviso', 'avisos')} abertoDeInicio={avisos.length <= 3}>
      <ListaLonga itens={avisos} idDe={({ funcionarioId, texto }) => funcionarioId + texto} alturaDoItem={44}>
        {({ nome, texto }) => (
          <p className="py-0.5 text-sm">
            <b className="font-semibold">{nome}</b>: {texto}.
          </p>
        )}
      </ListaLonga>
    </AlertaRecolhivel>
  )

export function JanelaDaFolhaManual({ funcionarioId, aoFechar }: { funcionarioId?: string; aoFechar: () => void }) {
  const { ator } = useAuth()
  const notify = useToast()
  const identidade = useIdentidadeVisual()
  const { cadastro, erro } = useCadastroDoPonto(funcionarioId)
  const { andamento, rodar, parar } = useTrabalhoLongo()
  // Closing day 1 means the plain calendar month: in March 2024 the window opens at 2024-03-01 to
  // 2024-03-31. The initializer runs once, so later renders keep the user's dates.
  const [periodo, setPeriodo] = useState<Periodo>(() => periodoDaCompetencia(hoje().slice(0, 7), 1)!)
  const [grupo, setGrupo] = useState(TODOS)
  // Holds the people unticked rather than those ticked, so anyone who enters the list when the
  // group or period changes starts out selected. Someone unticked stays so after leaving the list
  // and coming back.
  const [tirados, setTirados] = useState<ReadonlySet<string>>(new Set())
  const problema = conferirPeriodoDaFolha(periodo.de, periodo.ate)
  // False without a signed-in user or without read access to the whole collection; the read
  // receives this flag as an argument.
  const leMotivos = !!ator && leColecaoInteira('ocorrencias_detalhe', ator)
  // The loader is memoized so that its identity changes only with the inputs listed, not on each
  // render. An invalid period passes null in its place.
  const leitura = useConferencia(
    useMemo(
      () => (problema ? null : () => lerDadosDasFolhas(periodo, leMotivos, funcionarioId)),
      [problema, periodo, leMotivos, funcionarioId],
    ),
  )

  const lote = useMemo(() => {
    if (!cadastro || !leitura.resultado) return null
    // The group is resolved at the month of the end date: 2024-02-21 to 2024-03-20 uses 2024-03.
    const { elegiveis, fora } = pessoasDaFolhaManual({
      ...cadastro,
      ...periodo,
      funcionarios: pessoasDoGrupo(cadastro, grupo, periodo.ate.slice(0, 7)),
    })
    // Unticked people leave only here, after eligibility, because elegiveis is returned whole for
    // the tick list; otherwise an unticked row would vanish and could not be ticked again.
    const pessoas = elegiveis.filter(({ ficha }) => !tirados.has(ficha.id))
    const { empresa: razaoSocial, logoDataUrl } = marcaDaIdentidade(identidade)
    const montadas = montarFolhasManuais({
      ...cadastro,
      ...leitura.resultado,
      pessoas,
      periodo,
      recorte: recorteDoGrupo(grupo),
      empresaDoAmbiente: { razaoSocial, cnpj: '', endereco: '', logoDataUrl: logoDataUrl ?? undefined },
      hoje: hoje(),
      emitidoEm: agoraEmISO(),
    })
    return { ...montadas, elegiveis, fora, fichas: pessoas.map(({ ficha }) => ficha) }
  }, [cadastro, leitura.resultado, periodo, grupo, tirados, identidade])
  const folhas = lote?.folhas ?? []

  // abrirPapel gives back a message when it fails, so the negation tells BotaoDeImprimir whether
  // the printout opened.
  function imprimir(destas: Readonly<typeof folhas>): boolean {
    const falha = abrirPapel(papeisDaFolhaManual(destas), 'as folhas de ponto')
    if (falha) notify(falha, 'error')
    return !falha
  }
  async function publicar() {
    try {
      // The assertions hold because the button is rendered only with a user and is disabled while
      // folhas is empty, which covers a null lote.
      const feitas = await rodar(passos => publicarFolhas(folhas, lote!.fichas, ator!.nome, passos))
      // A falsy result shows no message, neither success nor error.
      if (feitas) notify(`${pluralizar(feitas.length, 'folha está', 'folhas estão')} no portal.`)
    } catch (falha) {
      notify(mensagemDeErro(falha, 'publicar as folhas'), 'error')
    }
  }
  // Stops both buttons, so the sheets can be neither printed nor published again while a
  // publication is running.
  const parado = !folhas.length || !!andamento

  return (
    <Janela
      open
      size="lg"
      title="Folha de ponto manual"
      subtitulo={funcionarioId ? cadastro?.funcionarios[0]?.nome : 'Uma página por pessoa, para preencher à mão'}
      aoFechar={aoFechar}
      footer={
        <>
          {ator && publica(ator) && (
            <Botao variante="secundario" disabled={parado} onClick={publicar}>
              Publicar no portal
            </Botao>
          )}
          <BotaoDeImprimir
            itens={folhas}
            rotulo={`Imprimir ${pluralizar(folhas.length, 'folha', 'folhas')}`}
            disabled={parado}
            aoImprimir={imprimir}
          />
        </>
      }
    >
      <div className="flex flex-col gap-3">
        <div className="grid gap-3 sm:grid-cols-2" data-sem-aviso>
          <CamposDoPeriodoDaFolha periodo={periodo} mudar={setPeriodo} />
          {cadastro && !funcionarioId && <CamposDoGrupo cadastro={cadastro} grupo={grupo} mudar={setGrupo} />}
        </div>
        {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler o cadastro')} />}
        {problema ? <Aviso papel="status">{problema}</Aviso> : <Conferencia {...leitura} />}
        {!cadastro && !erro && <Esqueleto linhas={3} />}
        {andamento && <BarraDeAndamento rotulo="Publicando as folhas" andamento={andamento} aoParar={parar} />}
        {lote && <Avisos avisos={lote.avisos} />}
        {!!lote?.fora.length && (
          <Aviso gravidade="info">
            Sem folha:{' '}
            {resumoDosDeFora(lote.fora)
              .map(({ curto, texto }) => (funcionarioId ? texto : curto))
              .join(' · ')}
            .
          </Aviso>
        )}
        {lote && !funcionarioId && (
          <ListaLonga itens={lote.elegiveis} idDe={({ ficha }) => ficha.id} alturaDoItem={56}>
            {({ ficha, principal }) => (
              <LinhaDeMarcar
                checked={!tirados.has(ficha.id)}
                aoMudar={() => setTirados(alternarNoConjunto(tirados, ficha.id))}
                detalhe={principal.postoNome || seNaoTemPosto('sem lotação ativa')}
              >
                {ficha.nome}
              </LinhaDeMarcar>
            )}
          </ListaLonga>
        )}
      </div>
    </Janela>
  )
}
