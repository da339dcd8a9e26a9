/*
 * Shows, for a chosen month, the other benefits of the person's profile with their amounts, and
 * edits the adhesions kept in form.outrosBeneficios. The lines are computed from the form as it
 * stands, so an edit sent through mudar comes back as a new conta on a later render. One hook
 * builds the edits and is handed down to the rows, which must give back the very adhesion object
 * they received, because the match is by identity. Adhesions that the rows do not edit, such as
 * overlapping ones or those whose benefit has no line this month, are listed after them. The
 * chosen month also matters for writing: a new adhesion starts in it by default.
 */
import { ChevronDown } from 'lucide-react'
import { useId, useState } from 'react'
import type { FichaAberta, PropsDaAba } from '@/cadastro/ficha/tipos'
import type { AdesaoAOutroBeneficio } from '@/cadastro/tipos'
import { mesAnoDaAgenda } from '@/data/base/agenda'
import { ehMes, type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { BotaoRemover } from '@/data/ui/formulario/linhas'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { TIPOS_DE_OUTRO_BENEFICIO } from '../perfis/lerOutrosBeneficios'
import { type LinhaDeOutroBeneficio, linhasDosOutrosBeneficios } from '../perfis/outrosBeneficios'
import { perfilEfetivo } from '../perfis/perfis'
import type { TipoDeOutroBeneficio } from '../tipos'

/**
 * Keyed by the situacao union through Record, so a new situation without a tone and a text fails
 * to compile instead of rendering an empty badge.
 */
const SITUACOES: Record<LinhaDeOutroBeneficio['situacao'], { tom: Tom; texto: string }> = {
  entra: { tom: 'ok', texto: 'entra na conta' },
  'fora-da-conta': { tom: 'neutro', texto: 'fora da conta' },
  'nao-aderiu': { tom: 'neutro', texto: 'não aderiu' },
  'fora-da-vigencia': { tom: 'neutro', texto: 'não vale neste mês' },
}

/** As mudanças nas adesões, todas com quem as fez e quando. */
function useAdesoes({ form, guardada, mudar }: FichaAberta, competencia: Mes) {
  const { user } = useAuth()
  // The working list is the form's, not the stored one; guardada is used below only to find what
  // was taken out since the last save.
  const adesoes = form.outrosBeneficios ?? []
  /** As que já podem ter descontado, de cada benefício que a ficha deixa de ter. */
  const removidas = agruparPor(
    (guardada?.outrosBeneficios ?? []).filter(
      ({ beneficioId, de }) => de < hoje().slice(0, 7) && !adesoes.some(adesao => adesao.beneficioId === beneficioId),
    ),
    ({ beneficioId }) => beneficioId,
  )
  // A function rather than a value, so the time is read when the change happens and not when the
  // section was rendered. Without a user, por is stored as null.
  const assinar = () => ({ por: user?.uid ?? null, em: agoraEmISO() })
  // Replaces the whole list, so callers must pass the adhesions they leave untouched as well.
  const trocar = (lista: AdesaoAOutroBeneficio[]) => mudar({ outrosBeneficios: lista })
  // Finds the adhesion by reference, not by id, since one benefit can have several. A copy with
  // the same content would match nothing and the edit would be lost. The signature is spread last,
  // so parte cannot override who changed it or when.
  const mudarAdesao = (adesao: AdesaoAOutroBeneficio, parte: Partial<AdesaoAOutroBeneficio>) =>
    trocar(adesoes.map(outra => (outra === adesao ? { ...outra, ...parte, ...assinar() } : outra)))
  /** Pela ordem em que começam; a última é a que vale para mexer. */
  const doBeneficio = (id: string) =>
    adesoes.filter(({ beneficioId }) => beneficioId === id).sort((a, b) => a.de.localeCompare(b.de))
  // Adds an adhesion without looking for others of the same benefit; aderirNoMes does that check
  // before calling it. By default it starts in the month on screen, has no end and no
  // authorization.
  const aderir = ({ beneficio }: LinhaDeOutroBeneficio, parte: Partial<AdesaoAOutroBeneficio> = {}) => {
    const { id, tipo } = beneficio
    // The order of the spreads matters: parte replaces the defaults, as when an authorization
    // brings its own start month, and the signature replaces both.
    const nova = { beneficioId: id, tipo, de: competencia, ate: null, autorizadoEm: null, ...parte, ...assinar() }
    trocar([...adesoes, nova])
  }
  return {
    adesoes,
    doBeneficio,
    aderir,
    /** A que já estava marcada para depois passa a começar neste mês: com outra ao lado, o plano se cobraria duas vezes. */
    aderirNoMes(linha: LinhaDeOutroBeneficio) {
      // The list is in ascending order, so this is the nearest future one. With competencia
      // 2025-03 and an adhesion starting in 2025-05, that one is moved to 2025-03, keeping its end
      // and authorization, and no second one is created.
      const seguinte = doBeneficio(linha.beneficio.id).find(({ de }) => de > competencia)
      if (seguinte) mudarAdesao(seguinte, { de: competencia })
      else aderir(linha)
    },
    mudarAdesao,
    // Removing the last adhesion of a benefit makes it show up in removidas only if a stored one
    // began before the current month. One that starts this month or later goes without an offer to
    // restore it.
    remover: (adesao: AdesaoAOutroBeneficio) => trocar(adesoes.filter(outra => outra !== adesao)),
    removidas,
    // Puts the stored adhesions back unsigned by this action, with their earlier por and em. Once
    // the benefit is in the form again, it drops out of removidas and the notice disappears.
    repor: (delas: readonly AdesaoAOutroBeneficio[]) => trocar([...adesoes, ...delas]),
  }
}

/** As que valem ao mesmo tempo que a última: acabada só ela, o plano continuaria por estas. */
function repetidas(doBeneficio: readonly AdesaoAOutroBeneficio[]): AdesaoAOutroBeneficio[] {
  // Expects the ascending order that doBeneficio gives. For an empty list this is undefined, but
  // then the filter below never runs its callback, so the non-null assertion is never reached.
  const ultima = doBeneficio.at(-1)
  // Both ends are inclusive months. If the last starts in 2025-04, an earlier one with no end or
  // ending in 2025-04 overlaps it and is returned; one ending in 2025-03 does not.
  return doBeneficio.filter(adesao => adesao !== ultima && (!adesao.ate || adesao.ate >= ultima!.de))
}

type Adesoes = ReturnType<typeof useAdesoes>

/**
 * The field reports a cleared month as an empty value, which is turned into null because null is
 * how an adhesion says it has no end. Shared by the benefit rows and by the list of adhesions
 * shown apart.
 */
const FimDaAdesao = ({ adesao, adesoes }: { adesao: AdesaoAOutroBeneficio; adesoes: Adesoes }) => (
  <div className="w-32">
    <CampoForm label="Até">
      <CampoMes vazio="Sem fim" valor={adesao.ate} aoMudar={ate => adesoes.mudarAdesao(adesao, { ate: ate || null })} />
    </CampoForm>
  </div>
)

/**
 * Picks the text from the most specific data there is: without an item for the month, just the
 * benefit's own value; for an item outside the account, only its reference; otherwise gross value,
 * reference and discount.
 */
function valoresDaLinha({ item, beneficio }: LinhaDeOutroBeneficio): string {
  if (!item) return formatarCentavos(beneficio.valorCentavos)
  if (item.foraDaConta) return item.referencia
  // A discount of 0 is falsy on purpose here: it reads as no discount from the person instead of a
  // formatted zero.
  const desconto = item.descontoCentavos
    ? `desconto ${formatarCentavos(item.descontoCentavos)}`
    : 'sem desconto da pessoa'
  return `${formatarCentavos(item.brutoCentavos)} (${item.referencia}) · ${desconto}`
}

/**
 * Edits only the latest adhesion of the benefit; earlier ones that still overlap it are listed by
 * the parent. The start and end fields appear only for benefits that need adhesion, while the
 * authorization date can appear before any adhesion exists.
 */
function LinhaDoBeneficio({ linha, adesoes }: { linha: LinhaDeOutroBeneficio; adesoes: Adesoes }) {
  const { beneficio, situacao, item, pedeAutorizacao } = linha
  // Kept apart from adesao because autorizar still needs its end month when the adhesion itself no
  // longer applies to this line.
  const ultima = adesoes.doBeneficio(beneficio.id).at(-1)
  // De quem não precisa de aderir só se guarda a autorização, e a que acabou com outro contrato já não serve.
  const adesao = beneficio.porAdesao || linha.adesao ? ultima : undefined
  const idDaData = useId()
  const { tom, texto } = SITUACOES[situacao]
  const autorizar = (dia: string) => {
    // An emptied date becomes null, so clearing it on an existing adhesion withdraws the
    // authorization but keeps the adhesion.
    const autorizadoEm = dia || null
    // With no adhesion in use, a date creates one to hold it. If the previous one ended in
    // 2025-03, the new one starts at the competência following that month, so the two do not
    // overlap; otherwise it starts when the benefit does. Clearing an already empty date creates
    // nothing.
    if (adesao) adesoes.mudarAdesao(adesao, { autorizadoEm })
    else if (dia)
      adesoes.aderir(linha, { de: ultima?.ate ? proximaCompetencia(ultima.ate) : beneficio.desde, autorizadoEm })
  }
  return (
    <li className="flex flex-col gap-2 py-3 first:pt-0 last:pb-0">
      <div className="flex flex-wrap items-start justify-between gap-x-4 gap-y-1">
        <div className="min-w-0">
          <p className="flex flex-wrap items-center gap-2 font-medium text-slate-900">
            {beneficio.nome} <Selo tom={tom}>{texto}</Selo>
          </p>
          <p className="text-sm text-slate-600 tabular-nums">{valoresDaLinha(linha)}</p>
        </div>
        <div className="flex flex-wrap items-center gap-2">
          {situacao === 'nao-aderiu' && (
            <Botao variante="escritorio" onClick={() => adesoes.aderirNoMes(linha)}>
              Aderir
            </Botao>
          )}
          {adesao && <BotaoRemover rotulo="Remover adesão" onClick={() => adesoes.remover(adesao)} />}
        </div>
      </div>
      {(adesao || situacao === 'entra') && (pedeAutorizacao || beneficio.porAdesao) && (
        <div className="flex flex-wrap items-start gap-x-4 gap-y-2">
          {adesao && beneficio.porAdesao && (
            <>
              <div className="w-32">
                <CampoForm label="Desde">
                  <CampoMes valor={adesao.de} aoMudar={de => adesoes.mudarAdesao(adesao, { de })} />
                </CampoForm>
              </div>
              <FimDaAdesao adesao={adesao} adesoes={adesoes} />
            </>
          )}
          {pedeAutorizacao && (
            <div className="w-52">
              <CampoForm label="Desconto autorizado em">
                <CampoData id={idDaData} value={adesao?.autorizadoEm} aoMudar={autorizar} />
              </CampoForm>
            </div>
          )}
        </div>
      )}
      {item?.avisos.map(aviso => (
        <Aviso key={aviso} gravidade={item.descontoSemAutorizacaoCentavos ? 'atencao' : 'info'}>
          {aviso}
        </Aviso>
      ))}
    </li>
  )
}

/**
 * The rows sit in a fieldset that is disabled without permission to edit, while the month picker
 * stays outside it, so someone who can only read may still look at other months.
 */
export function OutrosBeneficiosDaFicha({ ficha }: PropsDaAba) {
  const { form, parametros } = ficha
  // What the month field shows, even while it is empty or incomplete. Only competencia below feeds
  // the calculation.
  const [mes, setMes] = useState(hoje().slice(0, 7))
  // The last valid month chosen. Starting it from mes makes the first render calculate the current
  // month.
  const [competencia, setCompetencia] = useState(mes)
  const adesoes = useAdesoes(ficha, competencia)
  const temAdesoes = adesoes.adesoes.length > 0
  // Only the initial state: the section starts open when the person has adhesions, and adding or
  // removing one later does not open or close it.
  const [aberta, setAberta] = useState(temAdesoes)
  const idDoCorpo = useId()
  const perfil = perfilEfetivo(parametros.perfis, form, competencia)
  // Uses the form, not the stored record, so the totals in the header already reflect unsaved
  // edits.
  const conta = linhasDosOutrosBeneficios({
    perfil,
    func: form,
    competencia,
    empresaNoPat: parametros.patPorEmpresa?.[form.empresaId ?? ''] === true,
  })
  // Must stay below the hooks, which have to run in the same order on each render. Removed
  // adhesions also keep the section visible; otherwise taking out the last one could hide the
  // button that restores it.
  if (!conta.linhas.length && !temAdesoes && !adesoes.removidas.size) return null
  const trocarMes = (valor: string) => {
    setMes(valor)
    // An invalid value leaves the previous competencia in place, so the account does not break
    // while the field is being cleared or typed.
    if (ehMes(valor)) setCompetencia(valor)
  }
  // General warnings repeat those of the items with the benefit's name in front. For a benefit
  // named Cesta with the item warning X, the text "Cesta: X" is dropped here because its row
  // already shows X. The comparison depends on that exact prefix format.
  const soltos = conta.avisos.filter(
    aviso =>
      !conta.linhas.some(({ beneficio, item }) => item?.avisos.some(dele => aviso === `${beneficio.nome}: ${dele}`)),
  )
  // Adhesions to benefits with no line this month, for instance after a change of profile. They
  // are kept reachable so they can still be ended or removed.
  const semLinha = adesoes.adesoes.filter(
    ({ beneficioId }) => !conta.linhas.some(({ beneficio }) => beneficio.id === beneficioId),
  )
  // Falls back from the name in this month's lines to the name of the benefit type, and then to
  // the raw type. The cast and the optional access cover a stored type that the table does not
  // have.
  const nomeDe = ({ beneficioId, tipo }: AdesaoAOutroBeneficio) =>
    conta.linhas.find(({ beneficio }) => beneficio.id === beneficioId)?.beneficio.nome ??
    TIPOS_DE_OUTRO_BENEFICIO[tipo as TipoDeOutroBeneficio]?.nome ??
    tipo
  // The latest adhesion is left out for benefits that have a line, since their row edits it.
  // Benefits without adhesion are skipped too: what they keep is just an authorization.
  const aParte = [
    ...conta.linhas.flatMap(({ beneficio: { id, nome, porAdesao } }) =>
      porAdesao ? repetidas(adesoes.doBeneficio(id)).map(adesao => ({ adesao, nome })) : [],
    ),
    ...semLinha.map(adesao => ({ adesao, nome: nomeDe(adesao) })),
  ]
  // Counts all the warnings of the account, including those shown inside the rows, so that a
  // closed section still tells how many there are.
  const quantos = conta.avisos.length
  return (
    <SecaoDaPagina>
      <button
        type="button"
        aria-expanded={aberta}
        aria-controls={idDoCorpo}
        onClick={() => setAberta(!aberta)}
        className="alvo flex w-full items-center gap-3 text-left"
      >
        <span className="min-w-0 flex-1">
          <span className="block text-sm font-semibold text-slate-900">
            Outros benefícios do perfil (cesta, seguro, plano…)
          </span>
          <span className="block text-sm text-slate-600 tabular-nums">
            {mesAnoDaAgenda(competencia)}: desconto {formatarCentavos(conta.descontoCentavos)} · custo da empresa{' '}
            {formatarCentavos(conta.custoEmpresaCentavos)}
            {quantos > 0 && ` · ${pluralizar(quantos, 'aviso', 'avisos')}`}
          </span>
        </span>
        <ChevronDown
          aria-hidden
          size={16}
          className={juntarClasses('shrink-0 text-slate-500 transition-transform', aberta && 'rotate-180')}
        />
      </button>
      {aberta && (
        <div id={idDoCorpo} className="mt-4 flex flex-col gap-4">
          <div className="flex flex-wrap items-end gap-x-4 gap-y-2">
            <div className="w-40">
              <CampoForm label="Mês da conta">
                <CampoMes valor={mes} aoMudar={trocarMes} />
              </CampoForm>
            </div>
            <p className="pb-2 text-sm text-slate-600">
              {perfil ? `perfil ${perfil.nome}` : 'a ficha não tem perfil de benefício'}
            </p>
          </div>
          {!conta.linhas.length && (
            <p className="text-sm text-slate-600">
              O perfil não oferece outros benefícios neste mês. As adesões abaixo ficam guardadas.
            </p>
          )}
          <fieldset disabled={!ficha.pode.editar}>
            <ul className="divide-y divide-slate-200">
              {conta.linhas.map(linha => (
                <LinhaDoBeneficio key={linha.beneficio.id} linha={linha} adesoes={adesoes} />
              ))}
              {aParte.map(({ adesao, nome }) => (
                <li
                  key={`${adesao.beneficioId} ${adesao.de}`}
                  className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2 py-2 text-sm"
                >
                  <span className="flex-1 basis-48 tabular-nums">
                    {nome} desde {mesAnoDaAgenda(adesao.de)}
                  </span>
                  <FimDaAdesao adesao={adesao} adesoes={adesoes} />
                  <BotaoRemover rotulo="Remover adesão" onClick={() => adesoes.remover(adesao)} />
                </li>
              ))}
            </ul>
          </fieldset>
          {[...adesoes.removidas].map(([beneficioId, delas]) => (
            <Aviso
              key={beneficioId}
              acoes={
                <Botao variante="escritorio" onClick={() => adesoes.repor(delas)}>
                  Repor a adesão
                </Botao>
              }
            >
              {nomeDe(delas[0]!)}: sem a adesão, o que já se descontou nos meses pagos não se devolve. Se a pessoa saiu
              antes deste mês, reponha-a e diga em “Até” o último.
            </Aviso>
          ))}
          {soltos.map(aviso => (
            <Aviso key={aviso}>{aviso}</Aviso>
          ))}
          <p className="text-xs text-slate-600">
            O custo da empresa aparece aqui e na folha só para conferência: quem lança o custo é a fatura do fornecedor.
          </p>
        </div>
      )}
    </SecaoDaPagina>
  )
}
