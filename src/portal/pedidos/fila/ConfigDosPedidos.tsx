/*
 * Edits the portal's request settings in a window: what can be asked, how soon it is answered, who
 * decides, ready-made answers and urgency contacts. ConfigDosPedidos waits for the stored
 * document, normalises it and only then mounts Formulario, which holds the draft. The controls
 * send partial changes up through mudar, so the draft is the one place where edits live until
 * saving. Saving first checks the ready-made answers, then normalises the draft and writes it, and
 * the window closes only if the write went through.
 */
import { useEquipe } from '@/cadastro/clientes/useEquipe'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useDoc } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { CartaoDeLinha, LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunhoAoVivo } from '@/data/ui/formulario/useRascunhoAoVivo'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SeletorDePessoas } from '@/data/ui/pessoas/SeletorDePessoas'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { MAXIMO_DE_QUEM_DECIDE, MAXIMO_DE_RESPOSTAS_PRONTAS, normalizarConfigDosPedidos } from '../configuracao'
import { nomeDoTipo, TIPOS_SEMPRE_LIGADOS } from '../especies'
import {
  CONFIG_PORTAL_PEDIDOS,
  type ConfigDosPedidosDoPortal,
  type ConfigDoTipoDePedido,
  TIPOS_DE_PEDIDO,
  type TipoDePedidoDoPortal,
} from '../tipos'

/**
 * The form takes these by position, 0 to 2, so changing the order here without changing it there
 * would put a title over the wrong fields.
 */
const SECOES = [
  { id: 'tipos', titulo: 'Tipos de pedido' },
  { id: 'respostas', titulo: 'Respostas prontas' },
  { id: 'prazo', titulo: 'Prazo vencido e urgência' },
]

/**
 * Both ends are included, hence the + 1: from 0 to 10 gives 11 options. The ids are text, which is
 * why the fields turn the chosen one back with Number before it enters the draft.
 */
const dias = (de: number, ate: number, nome: (n: number) => string) =>
  Array.from({ length: ate - de + 1 }, (_, i) => ({ id: String(de + i), nome: nome(de + i) }))
const PRAZOS = dias(1, 30, n => pluralizar(n, 'dia útil', 'dias úteis'))
/**
 * Zero is a real choice here, and the test on n gives it its own wording instead of a count of
 * days.
 */
const PARA_SUBIR = dias(0, 10, n => (n ? `${pluralizar(n, 'dia útil', 'dias úteis')} depois` : 'No dia seguinte'))

/** Uma resposta pela metade não serve a ninguém, e não se guardaria. */
export const errosDaConfig = ({ respostas }: Pick<ConfigDosPedidosDoPortal, 'respostas'>) =>
  Object.fromEntries(
    TIPOS_DE_PEDIDO.flatMap(tipo =>
      respostas[tipo].flatMap(({ id, titulo, texto }) => [
        [`titulo:${tipo}:${id}`, !titulo.trim() && `Dê um título à resposta de "${nomeDoTipo(tipo)}".`],
        [`texto:${tipo}:${id}`, !texto.trim() && `Escreva o texto da resposta de "${nomeDoTipo(tipo)}".`],
      ]),
    ),
  ) as Record<string, string | false>

interface PropsDoTipo {
  tipo: TipoDePedidoDoPortal
  config: ConfigDoTipoDePedido
  /**
   * Takes just the fields that changed; the form lays them over the type's current settings, so
   * the others stay as they are.
   */
  mudar: (mudanca: Partial<ConfigDoTipoDePedido>) => void
  equipe: readonly { uid: string; nome: string }[]
}

function UmTipo({ tipo, config, mudar, equipe }: PropsDoTipo) {
  const { ligado, prazoDias, aceitaAnexo, decidem } = config
  // For these types the two checkboxes are not drawn, but the deadline and the deciders below
  // still depend on ligado.
  const sempre = TIPOS_SEMPRE_LIGADOS.has(tipo)
  // The chosen people are found by filtering this list, and a change rebuilds decidem from them.
  // Without the extra entries, someone who left the team would vanish from the settings at the
  // next change, unseen. With team a and b and deciders b and x, the list is a, b, x and the
  // chosen are b and x.
  const pessoas = [
    ...equipe,
    // Quem deixou a equipe continua à vista, para ser tirado.
    ...decidem
      .filter(id => !equipe.some(({ uid }) => uid === id))
      .map(uid => ({ uid, nome: 'Quem já saiu da equipe' })),
  ]
  // Once decidem reaches its maximum the picker gets an empty list of people, while those already
  // chosen are still passed on and can be removed. An empty decidem is valid and means that
  // whoever may answer requests may decide.
  return (
    <CartaoDeLinha titulo={nomeDoTipo(tipo)} resumo={sempre ? 'Sempre ligado, e sem arquivos' : undefined}>
      {!sempre && (
        <div className="flex flex-wrap gap-x-6">
          <LinhaDeMarcar checked={ligado} aoMudar={marcado => mudar({ ligado: marcado })}>
            O colaborador pode pedir
          </LinhaDeMarcar>
          <LinhaDeMarcar checked={aceitaAnexo} disabled={!ligado} aoMudar={marcado => mudar({ aceitaAnexo: marcado })}>
            Com foto ou documento
          </LinhaDeMarcar>
        </div>
      )}
      {ligado && (
        <GradeDoFormulario>
          <CampoForm label="Prazo da resposta">
            <Selecao
              value={prazoDias}
              opcoes={PRAZOS}
              aoEscolher={escolhido => mudar({ prazoDias: Number(escolhido) })}
            />
          </CampoForm>
          <GrupoForm label="Quem decide" hint="Também precisam poder responder aos pedidos.">
            <SeletorDePessoas
              pessoas={decidem.length < MAXIMO_DE_QUEM_DECIDE ? pessoas : []}
              escolhidas={pessoas.filter(({ uid }) => decidem.includes(uid))}
              aoMudar={escolhidas => mudar({ decidem: escolhidas.map(({ uid }) => uid) })}
              vazio="Qualquer pessoa que pode responder aos pedidos."
            />
          </GrupoForm>
        </GradeDoFormulario>
      )}
    </CartaoDeLinha>
  )
}

/**
 * Must be mounted with settings already read and normalised, because the draft starts from
 * guardada and the fields index tipos and respostas by type with no fallback.
 */
function Formulario({ guardada, aoFechar }: { guardada: ConfigDosPedidosDoPortal; aoFechar: () => void }) {
  const equipe = useEquipe().map(({ id, nome }) => ({ uid: id, nome }))
  const { form, aoAbrir, alterado, mudar } = useRascunhoAoVivo(guardada)
  const { gravar, gravando } = useGravacao()
  // The errors are keyed by field, type and answer id, such as titulo:tipo:id, and the inputs
  // below look them up with the same key, so both must change together. A filled field gives
  // false; one with only spaces counts as empty.
  const { erros, cobrarErros } = useErrosDoFormulario<string>(() => errosDaConfig(form))
  const { tipos, respostas, telefoneUrgente, diasParaSubir } = form

  async function salvar() {
    // Stops before anything is written; the messages then show beside their fields.
    if (cobrarErros()) return
    const gravou = await gravar(async () => {
      // The same normaliser serves for reading and for the draft, so both sides of the edit have
      // one shape. criar lets the first save work when the document does not exist yet.
      const opcoes = { criar: true, ler: normalizarConfigDosPedidos }
      // aoAbrir goes along with the new values, so the write knows what the edit started from as
      // well as where it ended.
      await gravarEdicao('config', CONFIG_PORTAL_PEDIDOS, aoAbrir, normalizarConfigDosPedidos(form), opcoes)
      return 'Ajustes dos pedidos salvos.'
    }, 'salvar os ajustes dos pedidos')
    // After a failed write the window stays open with the draft in it.
    if (gravou) aoFechar()
  }
  // A nested change is sent as a whole new tipos or respostas, copied with the other types in it,
  // because mudar receives top-level fields. The list of answers is cut at the maximum, so adding
  // one more at the limit leaves it unchanged. A new answer gets a short random id, which ties it
  // to its error messages while its title is still empty.
  return (
    <FormularioEmJanela
      titulo="Ajustes dos pedidos do portal"
      secoes={SECOES}
      aoFechar={aoFechar}
      alterada={alterado}
      principal={{ rotulo: 'Salvar', gravando, disabled: !alterado, aoClicar: salvar }}
    >
      <SecaoDoFormulario {...SECOES[0]!} descricao="O que se pode pedir, em quanto tempo se responde, e quem decide.">
        {TIPOS_DE_PEDIDO.map(tipo => (
          <UmTipo
            key={tipo}
            tipo={tipo}
            config={tipos[tipo]}
            equipe={equipe}
            mudar={mudanca => mudar({ tipos: { ...tipos, [tipo]: { ...tipos[tipo], ...mudanca } } })}
          />
        ))}
      </SecaoDoFormulario>
      <SecaoDoFormulario
        {...SECOES[1]!}
        descricao={`Quem responde escolhe uma e a muda antes de enviar. Até ${MAXIMO_DE_RESPOSTAS_PRONTAS} de cada tipo.`}
      >
        {TIPOS_DE_PEDIDO.map(tipo => (
          <details key={tipo} className="rounded-lg border border-slate-200">
            <summary className="alvo cursor-pointer px-3 py-2 text-sm font-medium text-slate-800">
              {nomeDoTipo(tipo)} ({respostas[tipo].length})
            </summary>
            <div className="p-3">
              <ListaRepetivel
                itens={respostas[tipo]}
                mudar={novas =>
                  mudar({ respostas: { ...respostas, [tipo]: novas.slice(0, MAXIMO_DE_RESPOSTAS_PRONTAS) } })
                }
                novo={() => ({ id: crypto.randomUUID().slice(0, 8), titulo: '', texto: '' })}
                rotuloDeAdicionar="Nova resposta"
                vazio="Nenhuma resposta pronta."
                titulo={({ titulo }, posicao) => titulo || `Resposta ${posicao}`}
                campos={({ id, titulo, texto }, mudarUma) => (
                  <>
                    <CampoForm label="Título" required error={erros[`titulo:${tipo}:${id}`]} className={CAMPO_INTEIRO}>
                      <CampoTexto maxLength={60} value={titulo} aoMudar={novo => mudarUma({ titulo: novo })} />
                    </CampoForm>
                    <CampoForm label="Texto" required error={erros[`texto:${tipo}:${id}`]} className={CAMPO_INTEIRO}>
                      <CaixaDeTexto maxLength={600} value={texto} aoMudar={novo => mudarUma({ texto: novo })} />
                    </CampoForm>
                  </>
                )}
              />
            </div>
          </details>
        ))}
      </SecaoDoFormulario>
      <SecaoDoFormulario {...SECOES[2]!}>
        <GradeDoFormulario>
          <CampoForm label="Avisar outra pessoa" hint="Quando o prazo passa sem resposta, por e-mail, uma vez só.">
            <Selecao
              value={diasParaSubir}
              opcoes={PARA_SUBIR}
              aoEscolher={escolhido => mudar({ diasParaSubir: Number(escolhido) })}
            />
          </CampoForm>
          <CampoForm label="Telefone para urgências" hint="Aparece na ajuda do portal.">
            <CampoTexto
              type="tel"
              maxLength={30}
              value={telefoneUrgente}
              aoMudar={telefone => mudar({ telefoneUrgente: telefone })}
            />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>
    </FormularioEmJanela>
  )
}

export function ConfigDosPedidos({ aoFechar }: { aoFechar: () => void }) {
  const { data, carregando, erro } = useDoc<{ id: string }>('config', CONFIG_PORTAL_PEDIDOS)
  // The form waits for the reading to end: a draft started earlier would hold defaults in place of
  // the stored settings, and saving could write them over. A document that does not exist also
  // comes this way, and the normaliser turns it into a full configuration.
  if (!carregando && !erro) return <Formulario guardada={normalizarConfigDosPedidos(data)} aoFechar={aoFechar} />
  return (
    <FormularioEmJanela titulo="Ajustes dos pedidos do portal" secoes={[]} aoFechar={aoFechar}>
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os ajustes dos pedidos')} />
      ) : (
        <Esqueleto linhas={6} />
      )}
    </FormularioEmJanela>
  )
}
