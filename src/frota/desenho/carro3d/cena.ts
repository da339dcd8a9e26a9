/*
 * Draws a car inside an HTML element with three.js and turns pointer events into part ids. After
 * the constructor, `irParaAVista` must give the camera a direction, since its starting place lies
 * straight below the target, and `redesenharCarro` paints the parts and lays the outline and pins.
 * The latest inputs and the part under the mouse are kept here, so a hover can repaint without the
 * caller. No loop runs while the car is still: changes end in `desenhar`, and only a camera turn
 * asks for frames. `fechar` comes last and ends the object's use.
 */
import {
  Box3,
  type BufferAttribute,
  CircleGeometry,
  DirectionalLight,
  EdgesGeometry,
  Mesh,
  MeshBasicMaterial,
  NeutralToneMapping,
  PerspectiveCamera,
  PMREMGenerator,
  Raycaster,
  Scene,
  Sprite,
  SpriteMaterial,
  Vector2,
  Vector3,
  WebGLRenderer,
} from 'three'
import { OrbitControls } from 'three/addons/controls/OrbitControls.js'
import { RoomEnvironment } from 'three/addons/environments/RoomEnvironment.js'
import { LineMaterial } from 'three/addons/lines/LineMaterial.js'
import { LineSegments2 } from 'three/addons/lines/LineSegments2.js'
import { LineSegmentsGeometry } from 'three/addons/lines/LineSegmentsGeometry.js'
import type { PontoNoCarro } from '../../tipos'
import type { VistaDoCarroInteiro } from '../BarraDeVistas'
import type { CarroParaTocar } from '../tipos'
import { largarPecas, type ModeloDoCarro, montarCarro, TINTAS } from './modelo'
import { texturaDoAlfinete } from './texturas'

export type EntradasDoCarro = Omit<CarroParaTocar, 'aoEscolher'>

interface Gestos {
  aoTocar: (parteId: string, ponto: PontoNoCarro) => void
  /** A parte debaixo do rato e onde ele está na caixa; nula fora do carro. */
  aoPassar: (parteId: string | null, x: number, y: number) => void
  /** O aparelho largou a placa de vídeo. */
  aoFalhar: () => void
}

const ALVO = new Vector3(0, 0.62, 0)
/**
 * Directions from the target to the camera, with +x at the front of the car and -z on its left.
 * Their length is free, because `irParaAVista` normalises them. `cima` leans a little off the
 * vertical: looking exactly along the camera's up axis would leave its rotation undefined.
 */
const DIRECOES: Readonly<Record<VistaDoCarroInteiro, readonly [number, number, number]>> = {
  'tres-quartos': [0.78, 0.4, -0.62],
  frente: [1, 0.2, 0.0001],
  tras: [-1, 0.22, 0.0001],
  esquerda: [0.0001, 0.2, -1],
  direita: [0.0001, 0.2, 1],
  cima: [0.0001, 1, -0.06],
}
/**
 * Must stay below the 1.6 that `ajustarAoTamanho` allows as the farthest zoom, or
 * `orbita.update()` would pull the camera closer as the turn ends.
 */
const AFASTAMENTO_DE_CIMA = 1.35
/** Meio comprimento e meia altura do carro, com a folga dos alfinetes. */
const CABE = { largura: 2.45, altura: 1.05 }
/** O carro tem corpo: a ponta mais perto parece maior. */
const FOLGA_DA_FRENTE = 0.9
const DURACAO_DA_VOLTA_MS = 700
const ENTRE_PASSAGENS_MS = 40
/** Mais que isto, a pessoa estava a girar o carro. */
const TREMOR_DO_DEDO = 8

/**
 * Slow at both ends and fast in the middle: a quarter of the time gives 0.0625 of the way, half
 * gives 0.5, three quarters give 0.9375.
 */
const suave = (t: number): number => (t < 0.5 ? 4 * t ** 3 : 1 - (-2 * t + 2) ** 3 / 2)

/** As arestas de um triângulo só: a beirada da peça. */
function beiradas({ geometry, matrixWorld }: Mesh): number[] {
  const indice = geometry.getIndex()
  const posicoes = geometry.getAttribute('position')
  const ponto = (i: number) => new Vector3().fromBufferAttribute(posicoes, i).applyMatrix4(matrixWorld).toArray()
  if (!indice) {
    // Without an index no two triangles share a vertex number, so the count below cannot work.
    // `EdgesGeometry` compares positions instead, and keeps the folds sharper than 35 degrees.
    const arestas = new EdgesGeometry(geometry, 35).getAttribute('position') as BufferAttribute
    return Array.from({ length: arestas.count }, (_, i) =>
      new Vector3().fromBufferAttribute(arestas, i).applyMatrix4(matrixWorld).toArray(),
    ).flat()
  }
  const vezes = new Map<string, [number, number, number]>()
  for (let i = 0; i < indice.count; i += 3)
    for (const [a, b] of [
      [0, 1],
      [1, 2],
      [2, 0],
    ] as const) {
      const de = indice.getX(i + a)
      const ate = indice.getX(i + b)
      // The smaller number goes first, so 3-7 and 7-3 are one edge. Triangles (0, 1, 2) and (1, 3,
      // 2) count 1-2 twice, which drops it, and leave the four outer sides. Two vertices at the
      // same place but with different numbers still make separate edges.
      const chave = de < ate ? `${de}-${ate}` : `${ate}-${de}`
      vezes.set(chave, [de, ate, (vezes.get(chave)?.[2] ?? 0) + 1])
    }
  return [...vezes.values()].flatMap(([de, ate, quantas]) => (quantas === 1 ? [...ponto(de), ...ponto(ate)] : []))
}

/** A cena só se desenha quando alguma coisa muda. */
export class CenaDoCarro {
  private readonly desenhista: WebGLRenderer
  private readonly cena = new Scene()
  private readonly camera = new PerspectiveCamera(32, 1, 0.1, 60)
  private readonly orbita: OrbitControls
  private readonly modelo: ModeloDoCarro
  private readonly observador: ResizeObserver
  private readonly escutas = new AbortController()
  /**
   * Shared by successive outlines: `tirarContorno` frees only the geometry, and `fechar` disposes
   * of this. The width is in pixels, which is why `resolution` must follow the canvas size.
   */
  private readonly traco = new LineMaterial({ color: 0x4f46e5, linewidth: 4 })
  private contorno: LineSegments2 | null = null
  private alfinetes: Sprite[] = []
  private entradas: EntradasDoCarro | null = null
  private passando: string | null = null
  private ultimaPassagem = 0
  private toque: { x: number; y: number } | null = null
  /**
   * Zero until the first `ajustarAoTamanho`, so that call is sure to pass the 0.01 threshold and
   * place the camera.
   */
  private distancia = 0
  private volta = 0

  constructor(
    private readonly caixa: HTMLElement,
    placa: string,
    private readonly gestos: Gestos,
  ) {
    this.desenhista = new WebGLRenderer({ antialias: true, alpha: true })
    this.desenhista.setPixelRatio(Math.min(devicePixelRatio, 2))
    this.desenhista.toneMapping = NeutralToneMapping
    const { domElement: tela } = this.desenhista
    tela.style.display = 'block'
    caixa.append(tela)

    // The room serves only to bake the reflections into a texture; once that exists, room and
    // generator can go.
    const ambiente = new PMREMGenerator(this.desenhista)
    const sala = new RoomEnvironment()
    this.cena.environment = ambiente.fromScene(sala, 0.04).texture
    this.cena.environmentIntensity = 0.6
    sala.dispose()
    ambiente.dispose()
    const sol = new DirectionalLight(0xffffff, 1)
    sol.position.set(3, 6, -4)
    // Kept outside `modelo.raiz`, so `parteSobOPonteiro` never meets it. Once the circle is laid
    // flat, the 1.1 runs along z, across the car.
    const sombra = new Mesh(
      new CircleGeometry(1, 48),
      new MeshBasicMaterial({ color: 0x0f172a, transparent: true, opacity: 0.1 }),
    )
    sombra.rotation.x = -Math.PI / 2
    sombra.scale.set(2.35, 1.1, 1)
    this.modelo = montarCarro(placa)
    this.cena.add(sol, sombra, this.modelo.raiz)

    const { signal } = this.escutas
    // A roda do rato rola a página; aproximar é com Ctrl, como num mapa.
    tela.addEventListener('wheel', evento => evento.ctrlKey || evento.stopImmediatePropagation(), { signal })
    // Created after the wheel listener because listeners on one element run in the order they were
    // added: the other way round, the controls would zoom before the event was stopped. The
    // constructor also sets `touchAction` to none, so `pan-y` has to come after it.
    this.orbita = new OrbitControls(this.camera, tela)
    // O dedo que desce também a rola: só de lado se gira o carro.
    tela.style.touchAction = 'pan-y'
    this.orbita.target.copy(ALVO)
    this.orbita.enablePan = false
    // About 88 degrees from the vertical, so a drag cannot take the camera below the height of the
    // target.
    this.orbita.maxPolarAngle = Math.PI / 2 - 0.03
    this.orbita.addEventListener('change', this.desenhar)

    tela.addEventListener('pointerdown', this.aoApertar, { signal })
    tela.addEventListener('pointerup', this.aoSoltar, { signal })
    tela.addEventListener('pointermove', this.aoPassarOPonteiro, { signal })
    tela.addEventListener('pointerleave', () => this.passar(null, 0, 0), { signal })
    tela.addEventListener('webglcontextlost', () => this.gestos.aoFalhar(), { signal })
    this.observador = new ResizeObserver(() => this.ajustarAoTamanho())
    this.observador.observe(caixa)
    // The observer reports only later, while `irParaAVista` needs `distancia` as soon as the
    // constructor returns.
    this.ajustarAoTamanho()
  }

  /**
   * The pending frame and the listeners go first, so nothing draws or calls `gestos` while the
   * pieces are being released. The controls keep listeners of their own, outside `escutas`, hence
   * their separate `dispose`.
   */
  fechar(): void {
    cancelAnimationFrame(this.volta)
    this.escutas.abort()
    this.observador.disconnect()
    this.orbita.dispose()
    this.tirarAlfinetes()
    this.tirarContorno()
    this.traco.dispose()
    largarPecas(this.modelo.raiz)
    this.cena.environment?.dispose()
    this.desenhista.dispose()
    this.desenhista.domElement.remove()
  }

  /**
   * An arrow function because the controls call it as a listener, without the scene as `this`.
   */
  private readonly desenhar = (): void => this.desenhista.render(this.cena, this.camera)

  private ajustarAoTamanho(): void {
    // A hidden box measures 0 by 0; the floor of 1 keeps the aspect from becoming 0/0.
    const largura = Math.max(1, this.caixa.clientWidth)
    const altura = Math.max(1, this.caixa.clientHeight)
    this.desenhista.setSize(largura, altura)
    this.traco.resolution.set(largura, altura)
    this.camera.aspect = largura / altura
    this.camera.updateProjectionMatrix()
    const abertura = Math.tan((this.camera.fov * Math.PI) / 360)
    // The farther of the two distances wins, so both height and width fit. In an 800 by 400 box,
    // height asks for 1.05 / 0.287 = 3.66 and width for 2.45 / 0.573 = 4.27, which gives 5.17 with
    // the allowance.
    const distancia = Math.max(CABE.altura / abertura, CABE.largura / (abertura * this.camera.aspect)) + FOLGA_DA_FRENTE
    // A resize that keeps the distance leaves the person's zoom alone. Otherwise the zoom starts
    // over, but the direction they were looking from is kept.
    if (Math.abs(distancia - this.distancia) > 0.01) {
      const direcao = this.camera.position.clone().sub(ALVO).normalize()
      this.distancia = distancia
      this.orbita.minDistance = distancia * 0.4
      this.orbita.maxDistance = distancia * 1.6
      this.camera.position.copy(ALVO).addScaledVector(direcao, distancia)
    }
    this.desenhar()
  }

  /**
   * Turns the camera around the target on the axis perpendicular to both directions, while the
   * distance slides from the current one to the new one. It starts from wherever the camera is, so
   * a view asked for halfway through another turn carries on without a jump.
   */
  irParaAVista(vista: VistaDoCarroInteiro, animar: boolean): void {
    cancelAnimationFrame(this.volta)
    const de = this.camera.position.clone().sub(ALVO)
    // Read before `normalize`, which changes `de` itself and would make this 1.
    const daqui = de.length()
    const ateLa = this.distancia * (vista === 'cima' ? AFASTAMENTO_DE_CIMA : 1)
    const partida = de.normalize()
    const chegada = new Vector3(...DIRECOES[vista]).normalize()
    const angulo = partida.angleTo(chegada)
    const eixo = partida.clone().cross(chegada)
    // De uma ponta à outra do carro, qualquer volta serve: vai-se por cima da roda.
    if (eixo.lengthSq() < 1e-8) eixo.set(0, 1, 0)
    eixo.normalize()
    const por = (t: number) => {
      const direcao = t === 1 ? chegada : partida.clone().applyAxisAngle(eixo, angulo * t)
      this.camera.position.copy(ALVO).addScaledVector(direcao, daqui + (ateLa - daqui) * t)
      this.camera.lookAt(ALVO)
      this.desenhar()
    }
    // The controls come back only here, so a drag cannot fight the animation. `update` makes them
    // start from the place the camera has reached.
    const acabar = () => {
      por(1)
      this.orbita.enabled = true
      this.orbita.update()
    }
    if (!animar) {
      acabar()
      return
    }
    this.orbita.enabled = false
    const inicio = performance.now()
    const passo = () => {
      const t = (performance.now() - inicio) / DURACAO_DA_VOLTA_MS
      if (t < 1) {
        por(suave(t))
        this.volta = requestAnimationFrame(passo)
      } else acabar()
    }
    this.volta = requestAnimationFrame(passo)
  }

  /**
   * Called without arguments, it repaints with the last inputs, which is how a hover shows. A
   * chosen part stays chosen under the mouse, and a part with no entry in `tons` counts as `nao`.
   */
  redesenharCarro(entradas = this.entradas): void {
    this.entradas = entradas
    if (!entradas) return
    const { tons, escolhida, previstas, alfinetes } = entradas
    for (const [id, materiais] of this.modelo.materiais) {
      const realce = id === escolhida ? 'escolhida' : id === this.passando ? 'passando' : 'nenhum'
      this.modelo.pintar(id, tons[id] ?? 'nao', realce)
      const fora = previstas && !previstas.includes(id)
      for (const { material, papel } of materiais) {
        const opacidade = fora ? 0.35 : papel === 'vidro' ? 0.84 : 1
        // Compared before the assignment below, since afterwards there would be no difference left
        // to see. Paint going from 1 to 0.35 switches mode and needs the update; glass going from
        // 0.84 to 0.35 was already transparent and does not.
        if (material.transparent !== opacidade < 1) material.needsUpdate = true
        material.transparent = opacidade < 1
        material.opacity = opacidade
      }
    }
    this.contornoDaParte(escolhida)
    this.tirarAlfinetes()
    for (const { parteId, numero, tom, ponto } of alfinetes) {
      // A pin without its own point goes to the middle of its part; if the part has no mesh
      // either, there is no pin.
      const lugar = ponto ? new Vector3(...ponto) : this.meioDaParte(parteId)
      if (lugar) this.porAlfinete(lugar, numero, TINTAS[tom].alfinete)
    }
    this.desenhar()
  }

  private pecasDe(parteId: string | null): Mesh[] {
    // Touchable pieces carry a string id, so null finds none and the outline simply disappears.
    return this.modelo.tocaveis.filter(peca => peca.userData.parteId === parteId)
  }

  private meioDaParte(parteId: string): Vector3 | null {
    const pecas = this.pecasDe(parteId)
    if (!pecas.length) return null
    const caixa = new Box3()
    // A part may have several pieces, such as the shell and glass of a mirror, so the box grows
    // over them all.
    for (const peca of pecas) caixa.expandByObject(peca)
    return caixa.getCenter(new Vector3())
  }

  private contornoDaParte(parteId: string | null): void {
    this.tirarContorno()
    // `beiradas` reads `matrixWorld`, which before the first drawing would not yet hold the
    // positions given to the pieces. The resulting line is in world coordinates and so goes
    // straight into the scene.
    this.modelo.raiz.updateMatrixWorld()
    const arestas = this.pecasDe(parteId).flatMap(beiradas)
    if (!arestas.length) return
    this.contorno = new LineSegments2(new LineSegmentsGeometry().setPositions(arestas), this.traco)
    this.contorno.name = 'contorno'
    this.contorno.renderOrder = 5
    this.cena.add(this.contorno)
  }

  private tirarContorno(): void {
    if (!this.contorno) return
    this.cena.remove(this.contorno)
    this.contorno.geometry.dispose()
    this.contorno = null
  }

  private porAlfinete(lugar: Vector3, numero: number, cor: string): void {
    const material = new SpriteMaterial({ map: texturaDoAlfinete(numero, cor), depthTest: false, transparent: true })
    const alfinete = new Sprite(material)
    // The point sits close to the bottom of the image, so the pin stands on its spot at any zoom.
    // With `depthTest` off and the higher `renderOrder`, it shows through the car and above the
    // outline.
    alfinete.center.set(0.5, 0.06)
    alfinete.scale.set(0.2, 0.267, 1)
    alfinete.position.copy(lugar)
    alfinete.renderOrder = 10
    this.cena.add(alfinete)
    this.alfinetes.push(alfinete)
  }

  private tirarAlfinetes(): void {
    for (const alfinete of this.alfinetes) {
      this.cena.remove(alfinete)
      // Each pin has its own texture and material. The geometry stays, because three.js shares one
      // among all sprites.
      alfinete.material.map?.dispose()
      alfinete.material.dispose()
    }
    this.alfinetes = []
  }

  private parteSobOPonteiro({ clientX, clientY }: PointerEvent): { id: string; ponto: PontoNoCarro } | null {
    const { left, top, width, height } = this.desenhista.domElement.getBoundingClientRect()
    const raio = new Raycaster()
    // Pixels become the -1 to 1 range, with y pointing up: on a canvas 800 wide, 200 pixels from
    // the left gives -0.5. Hits on the seam lines carry no `face` and are filtered out below, or
    // they would hide the part they run over.
    const naTela = new Vector2(((clientX - left) / width) * 2 - 1, 1 - ((clientY - top) / height) * 2)
    raio.setFromCamera(naTela, this.camera)
    // O que não é parte também tapa o que está atrás.
    const [primeira] = raio.intersectObjects(this.modelo.raiz.children, false).filter(({ face }) => face)
    const id = primeira?.object.userData.parteId as string | undefined
    const { previstas } = this.entradas ?? {}
    // A part outside `previstas` gives null instead of letting the ray go on to the one behind it.
    return primeira && id && (!previstas || previstas.includes(id)) ? { id, ponto: primeira.point.toArray() } : null
  }

  private readonly aoApertar = (evento: PointerEvent): void => {
    this.toque = { x: evento.clientX, y: evento.clientY }
  }

  private readonly aoSoltar = (evento: PointerEvent): void => {
    const { toque } = this
    this.toque = null
    // A move of 6 by 5 pixels is 7.8 and still a tap; 6 by 6 is 8.5 and a turn of the car. Without
    // a stored press, it began outside the canvas and is ignored.
    if (!toque || Math.hypot(evento.clientX - toque.x, evento.clientY - toque.y) > TREMOR_DO_DEDO) return
    const tocada = this.parteSobOPonteiro(evento)
    if (tocada) this.gestos.aoTocar(tocada.id, tocada.ponto)
  }

  private readonly aoPassarOPonteiro = (evento: PointerEvent): void => {
    if (evento.pointerType !== 'mouse' || evento.buttons) return
    // At most some 25 searches a second, since each one tests the ray against the whole model.
    if (evento.timeStamp - this.ultimaPassagem < ENTRE_PASSAGENS_MS) return
    this.ultimaPassagem = evento.timeStamp
    const { left, top } = this.caixa.getBoundingClientRect()
    this.passar(this.parteSobOPonteiro(evento)?.id ?? null, evento.clientX - left, evento.clientY - top)
  }

  private passar(id: string | null, x: number, y: number): void {
    // Told even when the part is the same, because the position has changed; the repaint below
    // waits for a new part.
    this.gestos.aoPassar(id, x, y)
    if (id === this.passando) return
    this.passando = id
    this.desenhista.domElement.style.cursor = id ? 'pointer' : 'grab'
    this.redesenharCarro()
  }
}
